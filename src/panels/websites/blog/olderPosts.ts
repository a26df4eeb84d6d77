import { createHttpClient } from '../../../lib/http.ts'
import { flag, id, list, number, object, text, type Read } from '../../../lib/read.ts'
import { getLinkIfSafe, path } from '../../../lib/urls.ts'

/** An article that is already on the WordPress site. It can only be read and copied here. */
export type OlderPost = Read<typeof readOlderPost>
const readOlderPost = object({
  title: text,
  date: text,
  status: text,
  image_url: text,
  image_note: text,
  /** The article as plain text. Very long articles are truncated. */
  content: text,
  truncated: flag,
  url: getLinkIfSafe,
})

export interface OlderPostsQuery {
  search: string
  status: string
}

export const OLDER_STATUSES = [
  { value: 'publish', label: 'Published posts' },
  { value: 'draft', label: 'Drafts' },
  { value: 'any', label: 'All accessible posts' },
]

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'Could not read existing WordPress posts.',
  isSuccess: (answer) => answer['success'] === true,
})

const readPosts = object({
  total: number,
  page: number,
  total_pages: number,
  posts: list(object({ id, title: text, date: text, status: text, excerpt: text })),
})

export async function loadOlderPosts(
  siteId: number | string,
  page: number,
  query: OlderPostsQuery,
  signal: AbortSignal,
) {
  const { posts, ...pageInfo } = await request(path`/admin/blog-manager/sites/${siteId}`, {
    query: { source: 'wordpress', page, ...query },
    signal,
    cache: 'no-store',
    read: readPosts,
  })
  return { ...pageInfo, items: posts, hasMore: page < pageInfo.total_pages }
}

/** Repeats the request for the list in which the post was found, with the ID of the post. */
export const loadOlderPost = (
  siteId: number | string,
  postId: number,
  page: number,
  query: OlderPostsQuery,
) =>
  request(path`/admin/blog-manager/sites/${siteId}`, {
    query: { source: 'wordpress', page, ...query, wp_post_id: postId },
    cache: 'no-store',
    read: object({ post: readOlderPost }),
  })
