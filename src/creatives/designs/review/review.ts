import {
  dictionary,
  toObjectOrEmpty,
  flag,
  idAsIs,
  list,
  optional,
  number,
  object,
  text,
  textId,
  type Fields,
  type Read,
} from '../../../lib/read.ts'
import { emitResourceChangeEvents } from '../emitResourceChangeEvents.ts'
import { creativesApi } from '../../api.ts'
import { createRetryableWriteClient, type Write } from '../../writes.ts'

const readPage = object({
  title: text,
  artwork_url: text,
  width: number,
  height: number,
  objects: list(
    object({ id: textId, name: text, x: number, y: number, width: number, height: number }),
  ),
})

export type ReviewPage = Read<typeof readPage>

/**
 * What a review comment refers to: an object, or a spot in fractions of the page size. General
 * comments don't have an anchor.
 */
export const readAnchor = object({
  page: number,
  object_id: text,
  x: optional(number),
  y: optional(number),
})

export type ReviewAnchor = Read<typeof readAnchor>

const readReview = object({
  source: object({
    title: text,
    current_revision: optional(number),
    /** The pages of the reviewed design by their index: "0", "1". */
    pages: dictionary(readPage),
  }),
  /** Identifies the user to whom the stored feedback drafts belong. */
  draft_scope: text,
  events: list(
    object({
      id: idAsIs,
      action: text,
      text,
      anchor: optional(readAnchor),
      author: text,
      user_id: number,
      created_at: text,
      can_resolve: flag,
    }),
  ),
  decisions: list(object({ user_id: number, author: text, action: text, created_at: text })),
  /**
   * Whether each comment is resolved, by the comment's ID. Instead of `true`, the service may send
   * the time when it was resolved.
   */
  resolved: dictionary((since) => Boolean(since) && since !== '0'),
})

export type CreativeReview = Read<typeof readReview>
export type ReviewEvent = CreativeReview['events'][number]

/**
 * The version that is reviewed: of the user's own design, or of a copy that was shared with a
 * project.
 */
export type ReviewTarget = ({ design_id: number } | { handoff_id: number }) & { revision: number }

export async function loadReview(
  target: ReviewTarget,
  signal: AbortSignal,
): Promise<CreativeReview> {
  const searchParams = new URLSearchParams(
    Object.entries(target).map(([name, value]) => [name, String(value)]),
  )
  const review = await creativesApi(`reviews?${searchParams}`, null, { signal, read: readReview })
  if (Object.keys(review.source.pages).length === 0)
    throw new Error('This saved version has no reviewable artwork. Choose another version above.')
  if (!review.draft_scope.trim())
    throw new Error(
      'Your review session could not be initialized. Refresh this page and try again.',
    )
  return review
}

export type ReviewAction =
  | 'comment'
  | 'approve'
  | 'request_changes'
  | 'withdraw'
  | 'resolve'
  | 'reopen'

/**
 * Sends comments and decisions. The request IDs are stored, so that the service also recognizes a
 * retry after a reload.
 */
const writes = createRetryableWriteClient(creativesApi, {
  storageKey: 'qv_creative_review_ids',
})

/**
 * Converts the anchor of a comment to the fields that the service accepts: either an object or a
 * position.
 */
export const toAnchorPayload = ({ page, object_id, x, y }: ReviewAnchor) =>
  object_id ? { page, object_id } : { page, x, y }

interface CommentFields {
  text?: string
  anchor?: ReturnType<typeof toAnchorPayload> | null
  /** The comment to resolve or reopen. */
  comment_id?: ReviewEvent['id']
}

/**
 * Sends a comment or a decision about a design, and returns the message of the service. Throws if
 * the response doesn't confirm that it was saved.
 */
export async function sendReviewEvent(
  target: ReviewTarget,
  action: ReviewAction,
  commentFields: CommentFields = {},
): Promise<string> {
  const write: Write<Fields> = {
    path: 'reviews',
    body: { ...target, action, text: '', ...commentFields },
    read: toObjectOrEmpty,
  }
  // The status of each comment changes independently of the others and of the user's decision.
  const changedItem = [target, commentFields.comment_id]
  const answer =
    action === 'comment' ? await writes.create(write) : await writes.update(write, changedItem)
  const result = toObjectOrEmpty(answer['tool_result'])
  const message = text(answer['message']) ?? ''
  if (result['status'] !== 'succeeded')
    throw new Error(message || 'The review was not saved. Your feedback is kept.')
  emitResourceChangeEvents(result)
  return message
}

/**
 * Position of a comment's mark, in fractions of the page size. Null if the comment has no position
 * on this page.
 */
export function getReviewAnchorPosition(
  anchor: ReviewAnchor | null,
  { width, height, objects }: ReviewPage,
): { x: number; y: number } | null {
  if (!anchor) return null
  if (anchor.x !== null && anchor.y !== null) return { x: anchor.x, y: anchor.y }
  const object = objects.find((each) => each.id === anchor.object_id)
  if (!object || !width || !height) return null
  return {
    x: (object.x + object.width / 2) / width,
    y: (object.y + object.height / 2) / height,
  }
}
