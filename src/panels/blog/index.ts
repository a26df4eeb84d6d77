export { Programs, SitePosts } from './pieces.tsx'
export { BlogPostsCalendar } from './BlogPostsCalendar.tsx'
export { loadPublishedPosts, loadBlogSites, getPostTitle, type BlogPost } from './blog.ts'
