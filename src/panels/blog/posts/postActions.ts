import { getResponseErrorText } from '../../../lib/errorResponses.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import {
  createHttpClient,
  isNotFoundError,
  replaceErrorMessage,
  RequestError,
} from '../../../lib/http.ts'
import { pause } from '../../../lib/pause.ts'
import { createIdempotentClient, isRequestOutcomeUnknown } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { BlogPost } from '../blog.ts'
import { loadPostPreview } from './posts.ts'

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'Unknown error',
})
const idempotentRequest = createIdempotentClient(request)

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

function generateBlogPost(post: BlogPost): Promise<void> {
  return changePostAndVerify(
    post,
    () => idempotentRequest.create(path`/admin/blog-manager/posts/${post.id}/generate`),
    (latest) =>
      latest !== null && (latest.generated_content !== '' || latest.status === 'generating'),
  )
}

/**
 * Publishes a blog post on its website. `previewedVersion` identifies the text that the user has
 * read in the preview. Omit it when publishing from the list.
 */
export function publishBlogPost(
  post: BlogPost,
  previewedVersion?: { content_hash?: string | number },
): Promise<void> {
  return changePostAndVerify(
    post,
    () =>
      idempotentRequest.create(path`/admin/blog-manager/posts/${post.id}/publish`, {
        // Recognize a retry even if the text, and therefore its hash, has changed since.
        identity: 'publish',
        fallbackMessage: previewedVersion ? 'Publish failed' : 'Unknown error',
        ...(previewedVersion && { json: previewedVersion }),
      }),
    (latest) => latest?.status === 'published',
  )
}

function deleteBlogPost(post: BlogPost): Promise<void> {
  return changePostAndVerify(
    post,
    () => request(path`/admin/blog-manager/posts/${post.id}`, { method: 'DELETE' }),
    (latest) => latest === null,
  )
}

/**
 * Sends a request that changes a blog post. If it fails without a clear result, such as after a
 * timeout, loads the post to find out whether the service has completed the request anyway. Only
 * throws if it hasn't.
 */
async function changePostAndVerify(
  post: BlogPost,
  sendRequest: () => Promise<unknown>,
  isDone: (latestPost: BlogPost | null) => boolean,
): Promise<void> {
  const startedAt = Date.now()
  try {
    await sendRequest()
  } catch (failure) {
    if (!isRequestOutcomeUnknown(failure)) throw failure
    const maxWaitMs = wasProbablyCutOff(failure, startedAt) ? MAX_WAIT_MS : 0
    const latestPost = await waitForPostChange(post, isDone, maxWaitMs).catch(() => {
      throw failure
    })
    if (!isDone(latestPost)) throw failure
  }
}

const MAX_WAIT_MS = 120_000
const MIN_GATEWAY_TIMEOUT_MS = 20_000

/**
 * Returns whether a gateway timeout has probably ended the request, while the service continues to
 * process it. Such a request fails late, and without an error message from the service.
 */
function wasProbablyCutOff(failure: unknown, startedAt: number): boolean {
  const body = failure instanceof RequestError ? failure.body : null
  return (
    Date.now() - startedAt >= MIN_GATEWAY_TIMEOUT_MS &&
    getResponseErrorText(body, ['error']) === null
  )
}

/**
 * Loads a post again and again, until the request is done, the post's status has changed, or
 * `maxWaitMs` have passed. With 0, loads it only once. Returns the latest version of the post, or
 * null if it no longer exists.
 */
async function waitForPostChange(
  { id, status }: BlogPost,
  isDone: (latestPost: BlogPost | null) => boolean,
  maxWaitMs: number,
): Promise<BlogPost | null> {
  const deadline = Date.now() + maxWaitMs
  for (;;) {
    const latestPost = await loadPostOrNull(id)
    if (isDone(latestPost) || latestPost?.status !== status || Date.now() >= deadline)
      return latestPost
    await pause(5000)
  }
}

async function loadPostOrNull(id: BlogPost['id']): Promise<BlogPost | null> {
  try {
    return await loadPostPreview(id)
  } catch (failure) {
    if (isNotFoundError(failure)) return null
    throw failure
  }
}
