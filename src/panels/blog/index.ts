export { Programs, SitePosts } from './pieces.tsx'
export { BlogPostsCalendar } from './BlogPostsCalendar.tsx'
export { loadPublishedPosts, loadBlogSites, getPostTitle, type BlogPost } from './records.ts'
