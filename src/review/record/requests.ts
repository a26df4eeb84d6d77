import { createHttpClient } from '../../lib/http.ts'
import { anyId, optional, object, text, toTextOrEmpty } from '../../lib/read.ts'
import { createIdempotentClient, getRequestIdHeader } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import {
  readAnnotatedPdf,
  readDocumentReview,
  readReviewer,
  type DocumentReview,
  type DoubleCheckReviewer,
  type Id,
  type ReviewFinding,
} from './review.ts'

const request = createHttpClient({
  base: '/api/reviews',
  errorMessageSources: ['error', 'message'],
  fallbackMessage: (status) => `HTTP ${status}`,
  sendsXhrHeader: true,
})

const idempotentRequest = createIdempotentClient(request)

const post = { method: 'POST' } as const

/**
 * Options for POST requests that have only succeeded if the response contains `ok: true`, whatever
 * its status code is.
 */
const confirmedPost = { ...post, isSuccess: ({ ok }: Record<string, unknown>) => ok === true }

export const loadReview = async (id: Id, signal: AbortSignal, previousReview?: DocumentReview) =>
  readDocumentReview(
    await request(path`/${id}`, { signal, isSuccess: ({ review }) => review }),
    previousReview,
  )

export const rerunSynthesis = (id: Id) => request(path`/${id}/rerun-synthesis`, post)

export async function annotateDocument(id: Id, force: boolean) {
  const response = await request(path`/${id}/annotate`, { ...post, json: { force } })
  return {
    isDone: response.status === 'done' || response.status === 'completed',
    pdf: readAnnotatedPdf(response.annotated_pdf),
  }
}

export const setFindingResolved = (id: Id, findingId: Id, resolved: boolean) =>
  request(path`/${id}/findings/${findingId}/${resolved ? 'resolve' : 'unresolve'}`, post)

/** Saves the user's text for a clause, which also resolves the finding. */
export const saveReplacementClause = (id: Id, findingId: Id, text: string) =>
  request(path`/${id}/findings/${findingId}/resolve`, { ...post, json: { replacement_text: text } })

export interface DraftedNotice {
  title: string
  body: string
}

export async function generateReviewNotice(
  id: Id,
  noticeType: string,
  findings: readonly ReviewFinding[],
): Promise<DraftedNotice> {
  const response = await idempotentRequest.create(path`/${id}/generate-notice`, {
    ...confirmedPost,
    json: { type: noticeType },
    identity: [noticeType, findings.map(getFindingValuesUsedInNoticeText)],
    fallbackMessage: 'Failed to generate notice',
  })
  return { title: toTextOrEmpty(response.title) || 'Notice', body: toTextOrEmpty(response.body) }
}

/**
 * Returns the properties of a finding that affect the text of a generated notice. A retry only
 * repeats the earlier request if they haven't changed.
 */
const getFindingValuesUsedInNoticeText = ({
  id,
  resolved,
  action,
  suggestedText,
  ownText,
  opinions,
}: ReviewFinding) => [
  [id, resolved, action, suggestedText, ownText],
  opinions.map(({ alternative }) => alternative),
]

const readFinalDraft = object({
  prompt: text,
  source_file_id: optional(anyId),
  document_name: text,
})

export const generateFinalDraft = (reviewId: Id) =>
  request(path`/${reviewId}/generate-final-draft`, {
    read: readFinalDraft,
    ...post,
    // Treat a response without a prompt as an error, because there would be nothing to hand over to
    // the chat.
    isSuccess: ({ ok, prompt }) => ok === true && typeof prompt === 'string' && prompt !== '',
    errorMessageSources: ['message', 'error'],
    fallbackMessage: 'Failed to build draft prompt',
  })

/**
 * Starts a second opinion. Resolves when all reviewers have finished. Use the same `requestId` to
 * retry, so that the service doesn't start another one.
 */
export const requestSecondOpinion = (
  reviewId: Id,
  reviewer_models: readonly string[],
  requestId: string,
) =>
  request(path`/${reviewId}/double-check`, {
    ...confirmedPost,
    headers: getRequestIdHeader(requestId),
    json: { reviewer_models },
    errorMessageSources: ['message', 'error'],
    fallbackMessage: (status) => (status < 400 ? 'Double-check failed' : `HTTP ${status}`),
  })

export async function loadReviewerProgress(
  reviewId: Id,
  signal?: AbortSignal,
): Promise<DoubleCheckReviewer[] | null> {
  const { reviewers } = await request(path`/${reviewId}/double-check/status`, {
    signal,
    timeoutMs: 30_000,
  })
  return Array.isArray(reviewers) ? reviewers.map(readReviewer) : null
}
