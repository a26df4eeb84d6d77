/*
 * Answers a second-opinion request from fixed samples, without asking a model. The handler checks
 * the request, waits, pairs each requested model with the sample at the same position, and
 * averages the agreement of the reviews that have a percentage. The wording of the answer doesn't
 * affect the result; it only has to be present.
 */
import { pause } from '../../world/stream.ts'
import { refuse, type World } from '../../world/world.ts'
import models from './models.ts'

interface Asked {
  question: string
  answer: string
  reviewer_models: string[]
  include_context: boolean
}

/**
 * Simulates up to three other AI models that review an answer. Their opinions differ, and the third
 * review fails.
 */
export default function secondOpinion(world: World) {
  const { getModelLabel } = world.use(models)

  world.on('POST /api/chat/second-opinion', async ({ json }) => {
    const { answer, reviewer_models: reviewerModels = [], include_context } = json<Asked>()
    // The limits also protect the steps below: there are three samples, and the first has a
    // percentage, so the average never divides by zero.
    if (!answer?.trim() || reviewerModels.length === 0 || reviewerModels.length > 3)
      throw refuse(422, 'Choose one to three reviewers for an answer.')
    await pause(1200)
    // Later spreads win. The third sample sets only `error`, so that review keeps the verdict
    // "error" and a null percentage from NO_REVIEW.
    const reviews = reviewerModels.map((model, position) => ({
      ...NO_REVIEW,
      ...SAMPLE_OPINIONS[position],
      model,
      model_display: getModelLabel(model),
    }))
    // `?? []` makes flatMap drop a null percentage instead of counting it as 0. Three reviewers
    // give (90 + 60) / 2 = 75, the same as two.
    const percentages = reviews.flatMap(({ agreement_percent }) => agreement_percent ?? [])
    const sum = percentages.reduce((total, percent) => total + percent, 0)
    return {
      reviews,
      consensus: {
        average_agreement: Math.round(sum / percentages.length),
        overall_verdict: reviewerModels.length > 1 ? 'partial' : 'agree',
        summary: include_context
          ? 'The answer fits the conversation. Add how long it stays valid.'
          : 'The answer is correct. Add how long it stays valid.',
      },
    }
  })
}

const NO_REVIEW = {
  agreement_percent: null as number | null,
  verdict: 'error',
  correct_points: [] as string[],
  incorrect_points: [] as string[],
  missing_points: [] as string[],
  summary: '',
  full_review: '',
  alternative_answer: null as string | null,
}

const SAMPLE_OPINIONS: Partial<typeof NO_REVIEW & { error: string }>[] = [
  {
    agreement_percent: 90,
    verdict: 'agree',
    correct_points: ['The point', 'The order', 'The names', 'The length'],
    missing_points: ['How long it stays valid'],
    summary: 'Correct and to the point.',
    full_review:
      'Correct and to the point.\n\nIt starts with what matters most. Readers will also want to know how long it stays valid.',
  },
  {
    agreement_percent: 60,
    verdict: 'partial',
    correct_points: ['The point'],
    incorrect_points: ['Some of it may be out of date'],
    missing_points: ['Where it comes from', 'What comes next'],
    summary: 'Mostly right, but check the dates.',
    alternative_answer: 'Add a date to each part, and say what to do first.',
  },
  { error: 'This model took too long to respond.' },
]
