import { createHttpClient, RequestError, replaceErrorMessage } from '../../../lib/http.ts'
import { getResponseErrorText } from '../../../lib/errorResponses.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { pause } from '../../../lib/pause.ts'
import { list, optional, number, object, text } from '../../../lib/read.ts'
import { createIdempotentClient, isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { FeaturedImageValue } from '../../../publishing/index.ts'
import { readPost, type BlogPost } from '../records.ts'

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'Unknown error',
})
const once = createIdempotentClient(request)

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
  return once.create('/admin/blog-manager/posts', {
    form,
    fallbackMessage: 'Failed to schedule post',
  })
}

const generateBlogPost = (post: BlogPost) =>
  sendAndVerifyPostAction(
    post,
    () => once.create(path`/admin/blog-manager/posts/${post.id}/generate`),
    (latest) =>
      latest !== null && (latest.generated_content !== '' || latest.status === 'generating'),
  )

/**
 * Publishes a blog post on its website. `previewedVersion` identifies the text that the user has
 * read in the preview. Omit it when publishing from the list.
 */
export const publishBlogPost = (
  post: BlogPost,
  previewedVersion?: { content_hash?: string | number },
) =>
  sendAndVerifyPostAction(
    post,
    () =>
      once.create(path`/admin/blog-manager/posts/${post.id}/publish`, {
        identity: 'publish',
        fallbackMessage: previewedVersion ? 'Publish failed' : 'Unknown error',
        ...(previewedVersion && { json: previewedVersion }),
      }),
    (latest) => latest?.status === 'published',
  )

const deleteBlogPost = (post: BlogPost) =>
  sendAndVerifyPostAction(
    post,
    () => request(path`/admin/blog-manager/posts/${post.id}`, { method: 'DELETE' }),
    (latest) => latest === null,
  )

/**
 * A request that fails after more than 20 seconds was probably cut off by a gateway timeout, while
 * the service continues to process it.
 */
const MIN_GATEWAY_TIMEOUT_MS = 20_000
const MAX_CHECK_MS = 120_000

/**
 * Sends a request that changes a blog post. If it fails without a clear result, such as after a
 * timeout, loads the post to find out whether the service has completed the request anyway. Only
 * throws if it hasn't.
 */
async function sendAndVerifyPostAction(
  initialPost: BlogPost,
  sendRequest: () => Promise<unknown>,
  isDone: (post: BlogPost | null) => boolean,
): Promise<void> {
  const startedAt = Date.now()
  try {
    await sendRequest()
  } catch (failure) {
    if (!isRequestOutcomeUnknown(failure)) throw failure
    const loadLatestPostPreview = () =>
      loadPostPreview(initialPost.id).catch((second: unknown) => {
        if (second instanceof RequestError && second.status === 404) return null
        throw failure
      })
    const failedAt = Date.now()
    // A request that fails late and without an error message from the service has probably hit a
    // gateway timeout. The service may still be working on it.
    const isStillRunning =
      failedAt - startedAt >= MIN_GATEWAY_TIMEOUT_MS && getServiceErrorText(failure) === null
    const checkUntil = isStillRunning ? failedAt + MAX_CHECK_MS : failedAt
    let post = await loadLatestPostPreview()
    while (!isDone(post) && post?.status === initialPost.status && Date.now() < checkUntil) {
      await pause(5000)
      post = await loadLatestPostPreview()
    }
    if (!isDone(post)) throw failure
  }
}

const getServiceErrorText = (failure: unknown) =>
  failure instanceof RequestError ? getResponseErrorText(failure.body, ['error']) : null

const ACTION_HANDLERS = {
  Generate: generateBlogPost,
  Publish: publishBlogPost,
  Delete: deleteBlogPost,
}
/** Actions that are available for each blog post in a list, such as publishing it. */
export type PostAction = keyof typeof ACTION_HANDLERS

export async function runPostAction(post: BlogPost, action: PostAction): Promise<void> {
  try {
    await ACTION_HANDLERS[action](post)
  } catch (failure) {
    throw replaceErrorMessage(failure, `${action} failed: ${getErrorMessage(failure)}`)
  }
}
