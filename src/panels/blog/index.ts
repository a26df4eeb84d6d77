export { Programs, SitePosts } from './pieces.tsx'
export { PostsCalendar } from './PostsCalendar.tsx'
export { loadPublishedPosts, loadSites, postTitle, type BlogPost } from './records.ts'
