import { createClient, RequestError, withMessage } from '../../../lib/http.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import {
  fieldsOf,
  flag,
  id,
  idOf,
  list,
  number,
  record,
  recordsOf,
  text,
  textOf,
  type Read,
} from '../../../lib/read.ts'
import { createOnce, createRetryIds, idInHead, isUnanswered } from '../../../lib/retryIds.ts'
import { linkAddress, path } from '../../../lib/urls.ts'
import { downloadMadeImage } from '../../../publishing/index.ts'
import { isPartial, isUnfailed, readVerified, statusIn } from '../operations.ts'
import type { EventDraft, EventPayload } from './draft.ts'

const readEvent = record({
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
  url: linkAddress,
})

/** An event on a WordPress site. */
export type WordPressEvent = Read<typeof readEvent>

export type EventScope = 'upcoming' | 'past'

const readEvents = record({
  events: list(readEvent),
  timezone: text,
  pagination: record({ page: number, total_pages: number, total: number }),
})

const request = createClient({ errors: ['error', 'message'], fallback: 'Could not load events.' })
const once = createOnce(request)

const sitePath = (siteId: number | string) => path`/api/website-manager/wordpress/sites/${siteId}`

export async function loadEvents(
  siteId: number | string,
  scope: EventScope,
  page: number,
  search: string,
  signal: AbortSignal,
) {
  const { events, ...answer } = await request(`${sitePath(siteId)}/events`, {
    query: { scope, page, search },
    signal,
    accept: ({ success }) => success !== false,
    read: readEvents,
  })
  return { ...answer, items: events, hasMore: page < answer.pagination.total_pages }
}

/** Only returns the text. Nothing is written to the site. */
export async function generateEventCopy(
  siteId: number | string,
  draft: EventDraft,
): Promise<string> {
  const { title, description, cost, venue, organizer, categories } = draft
  const { copy } = await once.add(`${sitePath(siteId)}/events`, {
    json: {
      preview_copy: true,
      event: { title, description, cost, venue, organizer, categories },
    },
    fallback: 'Copy could not be prepared. Your event has not been published.',
    accept: ({ success, copy: written }) =>
      success === true && typeof fieldsOf(written)['text'] === 'string',
    read: record({ copy: record({ text }) }),
  })
  return copy.text
}

const UNCONFIRMED = 'Quorvin could not confirm completion.'

/** Reads the result of a write. Throws if it wasn't verified. */
export const verifyOperationReply = readVerified(UNCONFIRMED)

/**
 * Returns the error with a message that says what may already exist, and with a support reference.
 */
export function explained(failure: unknown): unknown {
  const answer = fieldsOf(failure instanceof RequestError ? failure.body : null)
  if (Object.keys(answer).length === 0) return failure
  const result = fieldsOf(answer['result'])
  const parts = [textOf(answer['response']).trim() || messageOf(failure)]
  if (isPartial(answer)) {
    const ids = recordsOf(fieldsOf(result['provider'])['events']).flatMap(
      (event) => idOf(event['id']) ?? [],
    )
    if (ids.length > 0)
      parts.push(`Reported event IDs to inspect: ${ids.map((each) => `#${each}`).join(', ')}.`)
    parts.push(
      'Check WordPress or My Files before starting a new request; part of this request may already exist.',
    )
  }
  const reference = textOf(result['operation_id'])
  if (reference) parts.push(`Reference: ${reference}.`)
  return withMessage(failure, parts.join(' '))
}

/**
 * Whether the event may exist despite the error. Then it must not be sent again, not even with
 * changes.
 */
export const isUncertain = (failure: unknown): boolean =>
  failure instanceof RequestError &&
  failure.kind !== 'refused' &&
  (['network', 'timeout'].includes(failure.kind) ||
    // An HTML page or an empty response doesn't say whether the event was created.
    (Object.keys(fieldsOf(failure.body)).length === 0 && !isClientError(failure)) ||
    isPartial(failure.body))

const isClientError = ({ status }: RequestError) => status >= 400 && status < 500

export interface CreatedEvents {
  message: string
  events: WordPressEvent[]
}

const TIMEOUT_MS = 600_000
/** Doesn't suggest trying again, because an event with an unclear result is never sent twice. */
const LOST = `${UNCONFIRMED} Check WordPress: this event may already exist.`

export async function createEvent(
  siteId: number | string,
  event: EventPayload,
  image: File | null,
): Promise<CreatedEvents> {
  const form = new FormData()
  form.set('events_json', JSON.stringify({ events: [event] }))
  if (image) form.set('images[0]', image)
  const { response, result } = await once
    .add(`${sitePath(siteId)}/events`, {
      form,
      fallback: UNCONFIRMED,
      timeoutMs: TIMEOUT_MS,
      accept: isUnfailed,
      read: verifyOperationReply,
    })
    .catch((failure: unknown) => {
      const told = explained(failure)
      // The response has no details to show.
      throw told === failure && isUncertain(failure) ? withMessage(failure, LOST) : told
    })
  const { events } = record({ events: list(readEvent) })(result['provider'])
  return { message: response || 'Created and verified.', events }
}

export interface EventImageOrder {
  prompt: string
  mode: EventDraft['reference_mode']
  reference: File | null
}

/**
 * Generating an image costs money. A retry repeats the same request until the image has arrived or
 * the service reports that it failed.
 */
const imageIds = createRetryIds({
  neverExpires: true,
  keepAfter: (failure) =>
    isUnanswered(failure) &&
    !(failure instanceof RequestError && statusIn(failure.body) === 'failed'),
})

export function makeEventImage(
  siteId: number | string,
  key: string,
  { prompt, mode, reference }: EventImageOrder,
  onSaved: () => void,
): Promise<File> {
  return imageIds.send(`${siteId} ${key}`, key, async (requestId) => {
    const form = new FormData()
    form.set('prompt', prompt)
    form.set('reference_mode', mode)
    if (mode !== 'none' && reference) form.set('reference_image', reference)
    const { result } = await request(`${sitePath(siteId)}/event-image`, {
      method: 'POST',
      form,
      headers: idInHead(requestId),
      fallback: 'Image preparation could not finish.',
      timeoutMs: TIMEOUT_MS,
      // The image may exist whatever the response says. Only the status "failed" ends the request.
      accept: () => true,
      read: verifyOperationReply,
    }).catch((failure: unknown) => {
      throw explained(failure)
    })
    const fileId = idOf(fieldsOf(result['provider'])['file_id'])
    if (!fileId)
      throw new Error(
        'Image was not returned with a saved file reference. Check My Files before generating another.',
      )
    onSaved()
    return downloadMadeImage(fileId, 'event', {
      lost: 'The image was saved, but its download failed. Try again to retrieve the same saved image.',
      wrong: 'The saved output was not an image.',
    })
  })
}
