import { createHttpClient } from '../../lib/http.ts'
import { idAsIs, list, object, text, type Read } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { deviceTimeZone } from '../../lib/time.ts'
import { defaultImageOptions, type ImageOptions } from '../images/options.ts'
import type { PublishingChannel } from './programs.ts'

/** Values of the form for a new recurring plan. */
export interface Schedule {
  brief: string
  frequency: 'weekly' | 'monthly'
  /** Day of the week, from 1 (Monday) to 7. */
  weekday: number
  /** Week of the month, for monthly plans. 5 is the last week. */
  ordinal: number
  /** Hour from 1 to 12. `half` determines whether it is AM or PM. */
  hour: number
  minute: string
  half: 'AM' | 'PM'
  timezone: string
  approval_mode: 'standing' | 'approve_each'
  generate_image: boolean
  prepare_days_ahead: number
  image_guidance: string
  image_options: ImageOptions
}

export const getDefaultSchedule = (channel: PublishingChannel): Schedule => ({
  brief: '',
  frequency: 'weekly',
  weekday: 5,
  ordinal: 1,
  hour: 12,
  minute: '00',
  half: 'PM',
  timezone: deviceTimeZone() || 'America/New_York',
  approval_mode: 'standing',
  generate_image: channel === 'wordpress',
  prepare_days_ahead: 30,
  image_guidance: '',
  image_options: defaultImageOptions(),
})

/** The website or the newsletter audience that a plan is for. */
export interface PlanTarget {
  channel: PublishingChannel
  siteId?: number | string | null | undefined
  listId?: number | string | null | undefined
}

/** Body of the request for topic suggestions. */
export type EditorialPlanProposal = ReturnType<typeof buildTopicSuggestionsRequest>

export function buildTopicSuggestionsRequest(
  schedule: Schedule,
  { channel, siteId, listId }: PlanTarget,
) {
  const { frequency, weekday, ordinal, hour, minute, half, ...rest } = schedule
  const { image_guidance: guidance, image_options: options } = schedule
  const hasImageStyle = channel === 'mailchimp' && schedule.generate_image
  const hour24 = (hour % 12) + (half === 'PM' ? 12 : 0)
  return {
    ...rest,
    channel,
    ...(siteId && { site_id: siteId }),
    ...(listId && { list_id: listId }),
    cadence: {
      frequency,
      weekday,
      ...(frequency === 'monthly' && { ordinal }),
      time: `${String(hour24).padStart(2, '0')}:${minute}`,
    },
    image_guidance: hasImageStyle ? guidance : '',
    image_options: hasImageStyle ? options : defaultImageOptions(),
  }
}

const idempotentRequest = createIdempotentClient(
  createHttpClient({
    base: '/api/marketing/editorial-plans',
    errorMessageSources: ['message', 'error'],
    fallbackMessage: 'Could not save this plan.',
    isSuccess: ({ success }) => success !== false,
  }),
)

/** Topics that the service suggests. The token is needed to start the plan. */
export type PlanTopics = Read<typeof readTopics>
const readTopics = object({
  topics: list(text),
  token: idAsIs,
  authorization_expires_at: text,
})

export const requestTopicSuggestions = (proposal: EditorialPlanProposal, signal: AbortSignal) =>
  idempotentRequest.create('/propose', { json: proposal, read: readTopics, signal })

export const startEditorialPlan = (proposalToken: string | number, topics: readonly string[]) =>
  idempotentRequest.create('/start', { json: { token: proposalToken, topics } })
