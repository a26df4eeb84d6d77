import { randomUUID } from 'node:crypto'
import { createRedirect } from '../../http/page.ts'
import { refuse, type World } from '../../world/world.ts'
import { renderStandalonePage } from '../app/signIn.ts'

interface Review {
  uuid: string
  trigger_source: 'bug_report' | 'tester'
  thread_id: number | null
  review_status: string
  review_verdict: string
  review_confidence: number | null
  review_error: string
  review_json: {
    summary: string
    likely_cause: { file_pointer: string }
    repro_transcript: { role: string; text: string }[]
  }
  likely_subsystem: string
  concern_text: string
  human_verdict: string
  human_status: string
  repro_status: string
}

const SAMPLE_VERDICT = {
  review_status: 'completed',
  review_verdict: 'confirmed_product_defect',
  review_confidence: 0.874,
  review_json: {
    summary:
      'The estimate was created before the new price list was saved, so it kept the old prices.',
    likely_cause: { file_pointer: 'estimates/prices' },
    repro_transcript: [
      { role: 'user', text: 'Make an estimate for Joan Milton.' },
      { role: 'assistant', text: 'Here it is.' },
      { role: 'user', text: 'Are these our new prices?' },
    ],
  },
}

/**
 * Endpoints for quality reviews of the assistant's answers. They also let a super admin use the app
 * as another user.
 */
export default function qaReviews(world: World) {
  const reviews = new Map<string, Review>()
  let isImpersonating = false
  const addQaReview = (input: Partial<Review>): string => {
    const uuid = randomUUID()
    reviews.set(uuid, {
      uuid,
      trigger_source: 'bug_report',
      thread_id: null,
      review_status: 'captured',
      review_verdict: '',
      review_confidence: null,
      review_error: '',
      review_json: { summary: '', likely_cause: { file_pointer: '' }, repro_transcript: [] },
      likely_subsystem: 'estimates',
      concern_text: 'Old prices',
      human_verdict: '',
      human_status: 'open',
      repro_status: '',
      ...input,
    })
    return uuid
  }
  const done = addQaReview(SAMPLE_VERDICT)
  const waiting = addQaReview({ concern_text: 'A late reminder', likely_subsystem: 'reminders' })
  const getQaReview = (uuid: string) => {
    const review = reviews.get(uuid)
    if (!review) throw refuse(404, 'This review no longer exists.')
    return review
  }
  const changeQaReview = (uuid: string, input: Partial<Review>) => {
    const review = { ...getQaReview(uuid), ...input }
    reviews.set(uuid, review)
    return { review }
  }
  const base = '/api/admin/qa-review'

  world.on(`GET ${base}/context`, () => ({
    enabled: isImpersonating,
    impersonating: isImpersonating,
  }))
  world.on(`GET ${base}/threads/:id`, ({ params }) => ({
    trajectory: {
      correlation_confidence: 'high',
      turns: [
        {
          user: { id: 1, message: 'Make an estimate for Joan Milton.' },
          client_request_id: `turn-${params.id}-1`,
          routing: [{ route_owner: 'documents', routed_intent: 'create_estimate' }],
          operations: [
            {
              domain: 'documents',
              action: 'create',
              status: 'done',
              verification_level: 'read back',
              operation_uuid: 'op-1',
            },
          ],
          pending: [],
          response_truth: { state: 'supported', reason: 'The document exists.' },
        },
        {
          user: { id: 2, message: 'Are these our new prices?' },
          routing: [],
          operations: [],
          pending: [],
          response_truth: { state: 'contradicted', reason: 'The price list is newer.' },
        },
      ],
    },
  }))
  world.on(`POST ${base}/reviews`, ({ json }) => {
    const { scope, concern = '' } = json<{ scope: { thread_id: number }; concern: string }>()
    if (!concern.trim()) throw refuse(422, 'Describe what looked wrong.')
    const uuid = addQaReview({
      ...SAMPLE_VERDICT,
      trigger_source: 'tester',
      thread_id: scope?.thread_id ?? null,
      concern_text: concern,
    })
    return { review: getQaReview(uuid) }
  })
  world.on(`GET ${base}/reviews/:uuid`, ({ params }) => ({ review: getQaReview(params.uuid) }))
  world.on(`POST ${base}/reviews/:uuid/run`, ({ params }) =>
    changeQaReview(params.uuid, SAMPLE_VERDICT),
  )
  world.on(`POST ${base}/reviews/:uuid/adjudicate`, ({ params, json }) => {
    const { decision = '' } = json<{ decision: string }>()
    return changeQaReview(params.uuid, { human_verdict: decision, human_status: 'triaged' })
  })
  world.on(`POST ${base}/reviews/:uuid/reproduce`, ({ params, json }) =>
    changeQaReview(params.uuid, { repro_status: json<{ status: string }>().status ?? '' }),
  )
  world.on(`GET ${base}/reviews/:uuid/coder-brief`, ({ params }) => {
    const { review_json, concern_text } = getQaReview(params.uuid)
    return new Response(`${concern_text}\n\n${review_json.summary}`, {
      headers: { 'Content-Type': 'text/plain; charset=utf-8' },
    })
  })
  world.on(`POST ${base}/reviews/:uuid/mark-sent`, ({ params }) =>
    changeQaReview(params.uuid, { human_status: 'sent' }),
  )

  world.on('GET /superadmin/qa-reviews', () =>
    renderStandalonePage('QA reviews', '<a href="/superadmin/impersonate">Sign in as Maya</a>'),
  )
  world.on('GET /superadmin/impersonate', () => {
    isImpersonating = true
    return createRedirect('/v2/chat?qa_live=1&qa_return=/superadmin/qa-reviews')
  })
  world.on('POST /superadmin/stop-impersonation', () => {
    isImpersonating = false
    return new Response('<!doctype html><title>Done</title>', {
      headers: { 'Content-Type': 'text/html' },
    })
  })

  function createQaReviewReport(query: URLSearchParams, getBugId: (uuid: string) => number | null) {
    const matchesQueryParameter = (name: string, value: unknown) =>
      !query.has(name) || query.get(name) === String(value)
    const matches = [...reviews.values()].filter(
      (review) =>
        matchesQueryParameter('trigger_source', review.trigger_source) &&
        matchesQueryParameter('thread_id', review.thread_id) &&
        matchesQueryParameter('review_verdict', review.review_verdict) &&
        matchesQueryParameter('likely_subsystem', review.likely_subsystem) &&
        matchesQueryParameter('status', review.human_status),
    )
    const countOccurrences = (values: string[]) =>
      Object.fromEntries(
        [...new Set(values)].map((each) => [each, values.filter((it) => it === each).length]),
      )
    return {
      counts: {
        total: matches.length,
        verdicts: countOccurrences(
          matches.map(({ review_verdict }) => review_verdict).filter(Boolean),
        ),
        statuses: countOccurrences(matches.map(({ human_status }) => human_status)),
      },
      patterns: Object.entries(
        countOccurrences(matches.map(({ likely_subsystem }) => likely_subsystem)),
      ).map(([subsystem, count]) => ({ subsystem, file_pointer: '', count })),
      reviews: matches.map((review) => ({
        uuid: review.uuid,
        bug_report_id: getBugId(review.uuid),
        review_verdict: review.review_verdict,
        review_status: review.review_status,
        likely_subsystem: review.likely_subsystem,
        concern_text: review.concern_text,
      })),
    }
  }
  return {
    done,
    waiting,
    find: (uuid: string) => reviews.get(uuid) ?? null,
    createReport: createQaReviewReport,
  }
}
