import type { Tone } from '../../../../kit/ui/index.ts'
import {
  anyId,
  readAnyValue,
  id,
  idAsIs,
  list,
  optional,
  number,
  withDefault,
  object,
  text,
  type Read,
} from '../../../../lib/read.ts'

/** An entry in the publishing calendar: a publication or an event. */
export type PublishingEntry = Read<typeof readEntry>
const readEntry = object({
  id: anyId,
  /** Key of the section that lists the entry's article or event. */
  resource: text,
  /** Kind of the entry: "event" or "blog". */
  kind: text,
  title: text,
  /** Date and time of the entry in the site's time zone, such as "2026-03-04 09:30:00". */
  calendar_date: text,
  status: text,
  /** Name of the automation that has planned the entry. */
  program_name: text,
  /**
   * ID of the publication that an automation has planned. Null if the entry wasn't planned by an
   * automation.
   */
  occurrence_id: optional(idAsIs),
  /** ID of the entry's article or event. Null until it is written. */
  record_id: optional(id),
  timezone: text,
  /** Identifies the version of the entry. It is sent when the entry is moved to another time. */
  updated_at: readAnyValue,
  error_message: text,
})

export const readMonth = object({
  items: list(readEntry),
  timezone: text,
  /** The site's automations. Only their number is used. */
  programs: list((value: unknown) => value ?? undefined),
  planning_horizon_days: withDefault(number, 45),
})

export const formatPublishingStatus = ({ status }: Pick<PublishingEntry, 'status'>): string =>
  status.replaceAll('_', ' ')

export function getPublishingStatusTone({ status }: Pick<PublishingEntry, 'status'>): Tone {
  if (status === 'published') return 'success'
  if (status === 'awaiting_approval') return 'warning'
  return status === 'failed' ? 'error' : 'neutral'
}
