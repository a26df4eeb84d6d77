export { Programs, SitePosts } from './pieces.tsx'
export { PostsCalendar } from './PostsCalendar.tsx'
export { loadPublishedPosts, loadSites, getPostTitle, type BlogPost } from './records.ts'
