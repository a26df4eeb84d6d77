import { createHttpClient } from '../../../lib/http.ts'
import { list, optional, number, object, text } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { FeaturedImageValue } from '../../../publishing/index.ts'
import { readPost, type BlogPost } from '../blog.ts'

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'Unknown error',
})
const idempotentRequest = createIdempotentClient(request)

export interface PostsQuery {
  search: string
  status: string
}

const readPosts = object({
  posts: list(readPost),
  pagination: optional(object({ page: number, total_pages: number, total: number })),
})

export async function loadBlogPosts(
  siteId: number | string,
  page: number,
  { search, status }: PostsQuery,
  signal: AbortSignal,
) {
  const { posts, pagination } = await request(path`/admin/blog-manager/sites/${siteId}`, {
    query: { page, per_page: 20, search: search.trim() || null, status: status || null },
    signal,
    read: readPosts,
    fallbackMessage: 'Failed to load posts',
  })
  return { items: posts, pagination, hasMore: page < (pagination?.total_pages ?? 0) }
}

/** Loads a blog post with its generated content. */
export async function loadPostPreview(
  postId: number | string,
  signal?: AbortSignal,
): Promise<BlogPost> {
  const answer = await request(path`/admin/blog-manager/posts/${postId}/preview`, {
    signal,
    read: object({ post: readPost, review_flags: list(text) }),
    fallbackMessage: 'Failed to load preview',
  })
  return { ...answer.post, review_flags: answer.review_flags }
}

export interface NewPost {
  scheduled_date: string
  topic: string
  keywords: string
  notes: string
  word_count: number
  image: FeaturedImageValue
}

export function createBlogPost(siteId: number | string, { image, ...post }: NewPost) {
  const form = new FormData()
  form.set('site_id', String(siteId))
  for (const [name, value] of Object.entries(post)) form.set(name, String(value))
  // Tell the service not to generate an image. If the user wants one, the form has already
  // generated or uploaded it.
  form.set('generate_image', '0')
  if (image.file) form.set('image', image.file)
  return idempotentRequest.create('/admin/blog-manager/posts', {
    form,
    fallbackMessage: 'Failed to schedule post',
  })
}
