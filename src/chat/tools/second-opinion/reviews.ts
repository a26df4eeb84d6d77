import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { isObjectWithFields, toArrayOrEmpty, toTextOrEmpty } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'

export interface Review {
  model: string
  name: string
  /** How much the reviewer agrees with the answer, in percent. */
  agreement: number | null
  verdict: string
  correct: readonly string[]
  incorrect: readonly string[]
  missing: readonly string[]
  summary: string
  fullReview: string
  alternative: string
  /** Why there is no review from this model. */
  error: string
}

interface Consensus {
  agreement: number | null
  summary: string
  verdict: string
}

export interface Opinion {
  reviews: readonly Review[]
  consensus: Consensus | null
}

export interface OpinionRequest {
  question: string
  answer: string
  original_model: string
  reviewer_models: readonly string[]
  include_context: boolean
  thread_id: number | null
}

const request = createHttpClient({
  errorMessageSources: [],
  ...getDefaultErrorMessageOptions('Failed to fetch second opinions. Please try again.'),
  logPrefix: 'Second opinion fetch failed:',
})
const idempotentRequest = createIdempotentClient(request)

/**
 * Requests reviews of an answer from other models. Never rejects: an error is returned as a review
 * that contains the error message.
 */
export const requestSecondOpinion = (opinionRequest: OpinionRequest): Promise<Opinion> =>
  fetchSecondOpinion(opinionRequest).catch((failure: Error) => ({
    reviews: [createFailedReview(failure.message)],
    consensus: null,
  }))

async function fetchSecondOpinion(opinionRequest: OpinionRequest): Promise<Opinion> {
  const response = await idempotentRequest.create('/api/chat/second-opinion', {
    json: opinionRequest,
  })
  const { consensus } = response
  return {
    reviews: toArrayOrEmpty<unknown>(response['reviews']).map(readReview),
    consensus: isObjectWithFields(consensus)
      ? {
          agreement: toNumberOrNull(consensus['average_agreement']),
          summary: toTextOrEmpty(consensus['summary']),
          verdict: toTextOrEmpty(consensus['overall_verdict']),
        }
      : null,
  }
}

function readReview(value: unknown): Review {
  const review = isObjectWithFields(value) ? value : {}
  const readTextListField = (name: string) =>
    toArrayOrEmpty<unknown>(review[name]).map(toTextOrEmpty).filter(Boolean)
  return {
    model: toTextOrEmpty(review['model']),
    name: toTextOrEmpty(review['model_display']) || toTextOrEmpty(review['model']),
    agreement: toNumberOrNull(review['agreement_percent']),
    verdict: toTextOrEmpty(review['verdict']),
    correct: readTextListField('correct_points'),
    incorrect: readTextListField('incorrect_points'),
    missing: readTextListField('missing_points'),
    summary: toTextOrEmpty(review['summary']),
    fullReview: toTextOrEmpty(review['full_review']),
    alternative: toTextOrEmpty(review['alternative_answer']),
    error: toTextOrEmpty(review['error']),
  }
}

const toNumberOrNull = (value: unknown) => (typeof value === 'number' ? value : null)

/**
 * Creates a placeholder review with an error message. Displayed instead of the reviews if the
 * request has failed.
 */
export const createFailedReview = (error: string): Review =>
  readReview({ model: 'error', model_display: 'Error', verdict: 'error', error })

const BACK_REFERENCE =
  /\b(?:we discussed|you said|earlier|above|the file|the code|based on|from the|as mentioned|previously|before)\b|\b(?:my|our) \w/i

/** Whether a question seems to refer to earlier messages. */
export const refersToEarlierMessages = (question: string): boolean => BACK_REFERENCE.test(question)

/** The reviews as a message to the assistant. Empty if there are none. */
export function buildSecondOpinionSummary({ reviews, consensus }: Opinion): string {
  if (!consensus || reviews.length === 0) return ''
  const models = reviews.length > 1 ? 'models' : 'model'
  return [
    '📋 **Second Opinion Review**\n',
    `I asked ${reviews.length} other AI ${models} to review your answer:\n`,
    ...reviews.map(formatReviewSummary),
    `**Consensus${formatPercentWithLabel(consensus.agreement, 'average')}:** ${consensus.summary}\n`,
    'Can you address these points?',
  ].join('\n')
}

function formatReviewSummary({ name, verdict, error, ...review }: Review): string {
  if (verdict === 'error' || error) return `**${name}:** Could not complete review.\n`
  const lines = [
    `**${name}${formatPercentWithLabel(review.agreement, 'agree')}:** ${review.summary}`,
    review.incorrect.length > 0 && `- Concerns: ${joinFirstTwoPoints(review.incorrect, '; ')}`,
    review.missing.length > 0 &&
      `- Suggested additions: ${joinFirstTwoPoints(review.missing, '; ')}`,
  ]
  return `${lines.filter(Boolean).join('\n')}\n`
}

const formatPercentWithLabel = (value: number | null, label: string) =>
  value === null ? '' : ` (${value}% ${label})`

export const joinFirstTwoPoints = (points: readonly string[], separator: string): string =>
  points.slice(0, 2).join(separator)
