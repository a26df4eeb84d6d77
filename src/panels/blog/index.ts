export { Programs, SitePosts } from './pieces.tsx'
export { PostsCalendar } from './PostsCalendar.tsx'
export {
  canPublishBlogPost,
  formatPostDate,
  loadPublishedPosts,
  loadSites,
  POST_STATUSES,
  postStatus,
  postTitle,
  type BlogPost,
} from './records.ts'
