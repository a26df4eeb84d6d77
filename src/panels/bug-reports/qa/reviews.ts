/*
 * Defines the requests for QA reviews, the shapes of their responses, and the texts that are
 * derived from a review. Reports are lists with a few fields per review, while the other reviews
 * are read in full with `readReview`. The functions that change an existing review use only its
 * `uuid` and resolve to the review from the response. Callers should continue with that returned
 * review, because the one they passed in isn't modified.
 */
import type { Tone } from '../../../kit/ui/index.ts'
import { copyTextWhenLoaded } from '../../../lib/clipboard.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import {
  dictionary,
  id,
  list,
  optional,
  number,
  object,
  text,
  textId,
  type Read,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'

/**
 * A review can contain this transcript in two places. `getUserMessagesAsText` decides which one is
 * used.
 */
const readTranscript = list(object({ role: text, text }))

export const readReview = object({
  uuid: textId,
  /** "completed" once the AI model has reviewed the bug report. */
  review_status: text,
  review_verdict: text,
  review_confidence: optional(number),
  review_error: text,
  review_json: object({
    summary: text,
    likely_cause: object({ file_pointer: text }),
    repro_transcript: readTranscript,
  }),
  trajectory_json: object({ repro_transcript: readTranscript }),
  /**
   * Whether a human agrees with the AI model's review: "agree" or "disagree". Empty until they have
   * decided.
   */
  human_verdict: text,
  repro_status: text,
})

/**
 * Derived from the reader, so a field that is added to or removed from `readReview` changes this
 * type too.
 */
export type QaReview = Read<typeof readReview>

/**
 * The values are the server's identifiers and double as filter values of the report. Badges and
 * rows don't use these labels; they derive their text from the identifier.
 */
export const VERDICTS = [
  { value: 'confirmed_product_defect', label: 'Confirmed product defect' },
  { value: 'expected_behavior', label: 'Expected behavior' },
  { value: 'test_or_fixture_issue', label: 'Test / fixture issue' },
  { value: 'provider_or_integration_issue', label: 'Provider / integration issue' },
  { value: 'user_misunderstanding', label: 'User misunderstanding' },
  { value: 'insufficient_evidence', label: 'Insufficient evidence' },
]

/** Tones of verdicts. All others are shown as a warning. */
const VERDICT_TONES: Record<string, Tone> = {
  confirmed_product_defect: 'error',
  expected_behavior: 'success',
}

/**
 * Shared by the reports for bug reports and for testers. `bug_report_id` is optional, so code that
 * opens a bug has to handle a review without one.
 */
const readReviewReport = object({
  counts: optional(
    object({ total: number, verdicts: dictionary(number), statuses: dictionary(number) }),
  ),
  patterns: list(object({ subsystem: text, file_pointer: text, count: number })),
  reviews: list(
    object({
      uuid: textId,
      bug_report_id: optional(id),
      review_verdict: text,
      review_status: text,
      likely_subsystem: text,
      concern_text: text,
    }),
  ),
})

const request = createHttpClient({
  base: '/api/admin/qa-review',
  errorMessageSources: ['error'],
  fallbackMessage: 'Review failed',
})
/**
 * Used for requests that create or change something, whereas plain `request` is used for those
 * that only load data.
 */
const idempotentRequest = createIdempotentClient(request)

/**
 * The endpoints wrap the review in an object, as in `{ review: … }`. This unwraps it, so that
 * callers get the review itself.
 */
const readReviewFromResponse = (response: unknown) =>
  object({ review: readReview })(response)?.review

export interface ReviewReportQuery {
  review_verdict: string
  likely_subsystem: string
  status: string
  date_from: string
  date_to: string
}

export const ALL_REVIEWS: ReviewReportQuery = {
  review_verdict: 'all',
  likely_subsystem: 'all',
  status: 'all',
  date_from: '',
  date_to: '',
}

/**
 * Converts the values of the form to query parameters. Both `all` and an empty value become null:
 * `{ status: 'open', likely_subsystem: 'all' }` turns into `{ status: 'open', likely_subsystem:
 * null }`.
 */
const getActiveReportFilters = (query: ReviewReportQuery) =>
  Object.fromEntries(
    Object.entries(query).map(([name, value]) => [name, value === 'all' ? null : value || null]),
  )

export const loadBugReviewReport = (query: ReviewReportQuery, signal?: AbortSignal) =>
  request('/reviews/report', {
    query: { trigger_source: 'bug_report', limit: 100, ...getActiveReportFilters(query) },
    signal,
    read: readReviewReport,
  })

/**
 * Uses the same endpoint and response shape as `loadBugReviewReport`, but selects reviews by their
 * thread instead of by the user's filters.
 */
export const loadTesterReport = (threadId: number | null, signal?: AbortSignal) =>
  request('/reviews/report', {
    query: { trigger_source: 'tester', limit: 50, thread_id: threadId },
    signal,
    read: readReviewReport,
  })

export const loadReview = (uuid: string, signal?: AbortSignal): Promise<QaReview> =>
  request(path`/reviews/${uuid}`, {
    signal,
    read: readReviewFromResponse,
    ...getDefaultErrorMessageOptions('Unable to load QA review.'),
  })

export const runQaReview = ({ uuid }: QaReview): Promise<QaReview> =>
  idempotentRequest.create(path`/reviews/${uuid}/run`, { read: readReviewFromResponse })

/**
 * The brief for developers depends on this step: `CoderBriefButton` stays disabled while the
 * `human_verdict` of its review is empty.
 */
export const recordHumanVerdict = (
  { uuid }: QaReview,
  decision: 'agree' | 'disagree',
  notes: string,
): Promise<QaReview> =>
  idempotentRequest.update(path`/reviews/${uuid}/adjudicate`, {
    json: { decision, notes },
    read: readReviewFromResponse,
    ...getDefaultErrorMessageOptions('Adjudication failed'),
  })

export const saveReproduction = (
  { uuid }: QaReview,
  status: 'confirmed' | 'not_reproduced' | 'blocked',
  notes: string,
): Promise<QaReview> =>
  idempotentRequest.update(path`/reviews/${uuid}/reproduce`, {
    json: { status, notes },
    read: readReviewFromResponse,
    ...getDefaultErrorMessageOptions('Unable to save reproduction status.'),
  })

/** Copies the description of a bug for developers, then marks its review as sent. */
export async function copyCoderBrief({ uuid }: QaReview): Promise<QaReview> {
  // Deliberately not awaited. The pending text is handed to the clipboard function right away,
  // because browsers can refuse to write to the clipboard once too much time has passed since the
  // user's click.
  const brief = request(path`/reviews/${uuid}/coder-brief`, {
    read: 'text',
    ...getDefaultErrorMessageOptions('Unable to load coder brief'),
  })
  // If loading or copying fails, this throws, and the review isn't marked as sent.
  await copyTextWhenLoaded(brief.then(String))
  // At this point the text is already in the clipboard. The error message says so, because only
  // the marking has failed.
  return idempotentRequest.update(path`/reviews/${uuid}/mark-sent`, {
    read: readReviewFromResponse,
    ...getDefaultErrorMessageOptions(
      'Coder brief copied, but the review could not be marked sent.',
    ),
  })
}

export interface NewReview {
  scope: object
  concern: string
  expected: string
}

/**
 * Creates the review and starts it with a single request, because of `run_now`. The trigger source
 * is the one that `loadTesterReport` asks for.
 */
export const createAndRunQaReview = (newReview: NewReview): Promise<QaReview> =>
  idempotentRequest.create('/reviews', {
    json: { trigger_source: 'tester', ...newReview, run_now: true },
    read: readReviewFromResponse,
    ...getDefaultErrorMessageOptions('Unable to review this turn.'),
  })

/**
 * Returns a badge with the verdict of the AI model's review. Until there is one, the badge shows
 * the review's status.
 */
export function getReviewVerdictBadge({ review_verdict, review_status }: QaReview) {
  // For example, `confirmed_product_defect` becomes "QA: CONFIRMED PRODUCT DEFECT" with the tone
  // `error`. A review that has only a status finds no entry in `VERDICT_TONES` and is shown as a
  // warning.
  const verdictLabel = (review_verdict || review_status || 'captured').replaceAll('_', ' ')
  return {
    label: `QA: ${verdictLabel}`.toUpperCase(),
    tone: VERDICT_TONES[review_verdict] ?? ('warning' as Tone),
  }
}

/**
 * Returns a text that says what a human has decided about the AI model's review, and whether the
 * bug was reproduced.
 */
export const getReviewStatusText = ({ human_verdict, repro_status }: QaReview): string =>
  `Human: ${human_verdict || 'pending'} · Replay: ${repro_status || 'not attempted'}`

/**
 * Returns the user's messages from a reviewed conversation as one text, so that a tester can repeat
 * them in a new conversation.
 */
export function getUserMessagesAsText({ review_json, trajectory_json }: QaReview): string {
  const { repro_transcript: reviewedTranscript } = review_json
  // The transcript of the review itself takes precedence. The one of the trajectory is used only
  // if the first is empty; the two are never merged.
  const transcript =
    reviewedTranscript.length > 0 ? reviewedTranscript : trajectory_json.repro_transcript
  // Turns are numbered after filtering, so the numbers count the user's messages only: user,
  // assistant, user gives "Turn 1" and "Turn 2". Without user messages, the result is an empty
  // text.
  return transcript
    .filter(({ role }) => role === 'user')
    .map((turn, index) => `Turn ${index + 1}:\n${turn.text}`)
    .join('\n\n')
}
