import { createHttpClient } from '../../../lib/http.ts'
import {
  toObjectOrEmpty,
  flag,
  id,
  list,
  number,
  object,
  text,
  type Read,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { getLinkIfSafe, path } from '../../../lib/urls.ts'
import { getVerifiedChangeOptions, getVerifiedResultReader } from '../operations.ts'
import type { EventDraft, EventPayload } from './draft.ts'
import { getEventCreationError, UNCONFIRMED } from './eventErrors.ts'

const readEvent = object({
  id,
  title: text,
  status: text,
  start: text,
  end: text,
  all_day: flag,
  venue: text,
  venue_id: number,
  organizer: text,
  organizer_id: number,
  description: text,
  cost: text,
  categories: list(text),
  media_id: number,
  image_url: text,
  /** Public address of the event. */
  url: getLinkIfSafe,
})

/** An event on a WordPress site. */
export type WordPressEvent = Read<typeof readEvent>

export type EventScope = 'upcoming' | 'past'

const readEvents = object({
  events: list(readEvent),
  timezone: text,
  pagination: object({ page: number, total_pages: number, total: number }),
})

export const request = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'Could not load events.',
})
const idempotentRequest = createIdempotentClient(request)

export const getSiteApiPath = (siteId: number | string) =>
  path`/api/website-manager/wordpress/sites/${siteId}`

export async function loadWebsiteEvents(
  siteId: number | string,
  scope: EventScope,
  page: number,
  search: string,
  signal: AbortSignal,
) {
  const { events, ...pageInfo } = await request(`${getSiteApiPath(siteId)}/events`, {
    query: { scope, page, search },
    signal,
    isSuccess: ({ success }) => success !== false,
    read: readEvents,
  })
  return { ...pageInfo, items: events, hasMore: page < pageInfo.pagination.total_pages }
}

/** Generates the text for an event. Nothing is written to the site. */
export async function generateEventCopy(
  siteId: number | string,
  draft: EventDraft,
): Promise<string> {
  const { title, description, cost, venue, organizer, categories } = draft
  const { copy } = await idempotentRequest.create(`${getSiteApiPath(siteId)}/events`, {
    json: {
      preview_copy: true,
      event: { title, description, cost, venue, organizer, categories },
    },
    fallbackMessage: 'Copy could not be prepared. Your event has not been published.',
    isSuccess: ({ success, copy: written }) =>
      success === true && typeof toObjectOrEmpty(written)['text'] === 'string',
    read: object({ copy: object({ text }) }),
  })
  return copy.text
}

/**
 * Reads the response to a request for a generated image. Throws an error if it doesn't confirm that
 * the image was created.
 */
export const verifyOperationReply = getVerifiedResultReader(UNCONFIRMED)

export interface CreatedEvents {
  message: string
  events: WordPressEvent[]
}

export const WRITE_TIMEOUT_MS = 600_000

/**
 * Creates an event. Only resolves if the service has verified it. Otherwise, the error says whether
 * the event may exist anyway, because it was partly created or the response was lost.
 */
export async function createWebsiteEvent(
  siteId: number | string,
  event: EventPayload,
  image: File | null,
): Promise<CreatedEvents> {
  const form = new FormData()
  form.set('events_json', JSON.stringify({ events: [event] }))
  if (image) form.set('images[0]', image)
  const { response, result } = await idempotentRequest
    .create(`${getSiteApiPath(siteId)}/events`, {
      ...getVerifiedChangeOptions(UNCONFIRMED),
      form,
      timeoutMs: WRITE_TIMEOUT_MS,
    })
    .catch((failure: unknown) => {
      throw getEventCreationError(failure)
    })
  // `provider` describes what was created.
  const { events } = object({ events: list(readEvent) })(result['provider'])
  return { message: response || 'Created and verified.', events }
}
