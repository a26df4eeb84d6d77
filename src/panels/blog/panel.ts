import { definePanel } from '../../kit/panels/index.ts'

const leaveQuestion = 'Discard unsaved Blog changes?'

export const blogManager = definePanel({
  id: 'blogs',
  load: () => import('./manager/BlogManagerPanel.tsx'),
  defaultTarget: { backTo: null },
  leaveQuestion,
  props: (host) => ({ host }),
})

export const connectSite = definePanel({
  id: 'blog_add_site',
  load: () => import('./sites/ConnectWordPressSitePanel.tsx'),
  defaultTarget: { backTo: null },
  leaveQuestion,
  props: (host) => ({ host }),
})

export const siteSettings = definePanel({
  id: 'blog_edit_site',
  load: () => import('./sites/BlogSiteSettingsPanel.tsx'),
  defaultTarget: { siteId: null, backTo: null },
  getSelectedIds: ({ siteId }) => ({ site_id: siteId }),
  leaveQuestion,
  props: (host, { siteId }) => ({ host, siteId }),
})

export const scheduledPosts = definePanel({
  id: 'blog_posts',
  load: () => import('./posts/ScheduledPostsPanel.tsx'),
  defaultTarget: { site: null, backTo: null },
  getSelectedIds: ({ site }) => ({ site_id: site?.id }),
  props: (host, { site }) => ({ host, site }),
})

export const newPost = definePanel({
  id: 'blog_add_post',
  load: () => import('./posts/CreateBlogPostPanel.tsx'),
  defaultTarget: { siteId: null, siteName: null, backTo: null },
  getSelectedIds: ({ siteId }) => ({ site_id: siteId }),
  leaveQuestion,
  props: (host, { siteId, siteName, backTo }) => ({
    host,
    siteId,
    siteName,
    returnsToSitePosts: backTo !== 'manager',
  }),
})

export const postPreview = definePanel({
  id: 'blog_preview',
  load: () => import('./posts/BlogPostPreviewPanel.tsx'),
  defaultTarget: { postId: null, backTo: null },
  getSelectedIds: ({ postId }) => ({ post_id: postId }),
  wide: true,
  props: (host, { postId }) => ({ host, postId }),
})
