import { createUuid } from '../../../lib/ids.ts'
import { addDaysToIsoDate } from '../../../lib/timeZones.ts'
import type { ImageFormat } from '../../../publishing/index.ts'
import { isLocalDateTime, toServiceDateTime } from '../times/times.ts'
import type { WordPressEvent } from './requests.ts'

/** An event that the user is writing. */
export interface EventDraft {
  uid: string
  title: string
  /**
   * The text to publish if `copy_mode` is "own". Otherwise, the details from which the assistant
   * writes it.
   */
  description: string
  /** Start of the event in the website's time zone, for example "2026-03-05T18:00". */
  start: string
  end: string
  all_day: boolean
  cost: string
  venue: string
  /** ID of the venue on the site. Reset to 0 when the name changes. */
  venue_id: number
  organizer: string
  organizer_id: number
  categories: string
  status: 'draft' | 'publish'
  repeat: 'none' | 'daily' | 'weekly' | 'fortnightly'
  /** How many times a repeating event takes place, including the first time. */
  count: number | null
  /** Whether the assistant writes the text to publish, or the user does. */
  copy_mode: 'ai' | 'own'
  /** The text that the assistant has written. It is only published if `copy_mode` is "ai". */
  copy_text: string
  copy_approved: boolean
  image_mode: 'none' | 'upload' | 'existing' | 'generate_shared' | 'generate_each'
  image_format: ImageFormat
  image_prompt: string
  reference_mode: 'none' | 'inspiration' | 'edit'
  /** Image of the event that this one was copied from. */
  media_id: number
  image_url: string
}

const NEW_EVENT: Omit<EventDraft, 'uid'> = {
  title: '',
  description: '',
  start: '',
  end: '',
  all_day: false,
  cost: '',
  venue: '',
  venue_id: 0,
  organizer: '',
  organizer_id: 0,
  categories: '',
  status: 'draft',
  repeat: 'none',
  count: 1,
  copy_mode: 'ai',
  copy_text: '',
  copy_approved: false,
  image_mode: 'none',
  image_format: 'jpeg',
  image_prompt: '',
  reference_mode: 'none',
  media_id: 0,
  image_url: '',
}

export const buildEventDraft = (values: Partial<EventDraft> = {}): EventDraft => ({
  ...NEW_EVENT,
  ...values,
  uid: createUuid(),
})

export const isDraftUntouched = (draft: EventDraft): boolean =>
  Object.entries(NEW_EVENT).every(([name, value]) => draft[name as keyof EventDraft] === value)

/**
 * Fields from which the assistant writes the event's text. If one of them changes, the user has to
 * approve the text again.
 */
const COPY_FIELDS = ['title', 'description', 'cost', 'venue', 'organizer', 'categories'] as const

export function changeDraftAndResetDependentFields(
  draft: EventDraft,
  changes: Partial<EventDraft>,
): EventDraft {
  return {
    ...draft,
    ...(COPY_FIELDS.some((name) => name in changes) && { copy_approved: false }),
    ...('venue' in changes && { venue_id: 0 }),
    ...('organizer' in changes && { organizer_id: 0 }),
    ...changes,
  }
}

/** Copies a listed event to a new draft, without its dates. */
export function createDraftFromEvent(event: WordPressEvent): EventDraft {
  const { title, description, all_day, cost, venue, venue_id, organizer, organizer_id } = event
  return buildEventDraft({
    title,
    description,
    all_day,
    cost,
    venue,
    venue_id,
    organizer,
    organizer_id,
    categories: event.categories.join(', '),
    copy_mode: 'own',
    image_mode: event.media_id ? 'existing' : 'none',
    media_id: event.media_id,
    image_url: event.image_url,
  })
}

/** One date of an event. Events that don't repeat have only one. */
export interface EventOccurrence {
  /** Stays the same if the user edits the event. */
  id: string
  start: string
  end: string
}

const REPEAT_DAYS = { none: 0, daily: 1, weekly: 7, fortnightly: 14 }
export const MAX_DATES = 52

/** Returns all dates of an event. Throws an error for the user if they are invalid. */
export function eventOccurrences(draft: EventDraft): EventOccurrence[] {
  const { uid, title, start, end, repeat } = draft
  if (!title.trim() || !start) throw new Error('Each event needs a title and start date/time.')
  if (!isLocalDateTime(start) || (end && !isLocalDateTime(end)))
    throw new Error('Choose a valid date and time.')
  if (end && end <= start)
    throw new Error('Each end date/time must be later than its start date/time.')
  const count = repeat === 'none' ? 1 : (draft.count ?? 0)
  if (!Number.isInteger(count) || count < 1 || count > MAX_DATES)
    throw new Error(`Choose between 1 and ${MAX_DATES} occurrences.`)
  return Array.from({ length: count }, (_, index) => ({
    id: `${uid}:${index}`,
    start: addDays(start, index * REPEAT_DAYS[repeat]),
    end: addDays(end, index * REPEAT_DAYS[repeat]),
  }))
}

/** Moves a local time by a number of days. Daylight saving time doesn't change the time of day. */
const addDays = (time: string, days: number) =>
  time && `${addDaysToIsoDate(time.slice(0, 10), days)}${time.slice(10)}`

export const shouldGenerateImages = ({ image_mode: mode }: EventDraft): boolean =>
  mode === 'generate_shared' || mode === 'generate_each'

/**
 * Returns the dates of an event that need their own image: all of them, or only the first if they
 * share one.
 */
export const getOccurrencesNeedingImages = (draft: EventDraft): EventOccurrence[] =>
  draft.image_mode === 'generate_each'
    ? eventOccurrences(draft)
    : eventOccurrences(draft).slice(0, 1)

export function buildImagePrompt(draft: EventDraft, { start }: EventOccurrence): string {
  const instructions =
    draft.image_prompt.trim() || 'Create a polished landscape event promotional image.'
  const dateInstructions =
    draft.image_mode === 'generate_each'
      ? [
          `Date and local time: ${start.replace('T', ' ')}`,
          'Create a distinct visual for this occurrence.',
        ]
      : [
          'This image will be reused for the series. Do not put a specific date on it unless the instructions explicitly request one.',
        ]
  return [
    instructions,
    `Event: ${draft.title}`,
    `Details: ${draft.description}`,
    ...dateInstructions,
  ].join('\n')
}

/** Converts a draft to the event that is sent to the service, for one of its dates. */
export function createEventPayload(
  draft: EventDraft,
  { start, end }: EventOccurrence,
  mediaId: number,
) {
  const isAiCopy = draft.copy_mode === 'ai'
  return {
    title: draft.title,
    description: isAiCopy ? draft.copy_text : draft.description,
    description_format: 'event_markdown',
    start: toServiceDateTime(start),
    end: toServiceDateTime(end),
    all_day: draft.all_day,
    cost: draft.cost,
    venue: draft.venue_id || draft.venue,
    organizer: draft.organizer_id || draft.organizer,
    categories: draft.categories
      .split(',')
      .map((name) => name.trim())
      .filter(Boolean),
    status: draft.status,
    image_required: draft.image_mode !== 'none',
    media_id: mediaId,
  }
}

/** `image_index` is only sent if an image is uploaded together with the event. */
export type EventPayload = ReturnType<typeof createEventPayload> & { image_index?: 0 }
