import type { Tone } from '../../../../kit/ui/index.ts'
import {
  anyId,
  asIs,
  id,
  idAsIs,
  list,
  maybe,
  number,
  withDefault,
  record,
  text,
  type Read,
} from '../../../../lib/read.ts'

/** Something that is or will be published, or that takes place. */
export type SiteDate = Read<typeof readDate>
const readDate = record({
  id: anyId,
  /** The section that holds its record. */
  resource: text,
  /** "event" or "blog" */
  kind: text,
  title: text,
  /** "2026-03-04 09:30:00", in the site's own time */
  calendar_date: text,
  status: text,
  /** The automation that planned it. */
  program_name: text,
  /** Only what an automation has planned has one. */
  occurrence_id: maybe(idAsIs),
  /** Missing until it is written. */
  record_id: maybe(id),
  timezone: text,
  /** Names the version that is moved. */
  updated_at: asIs,
  error_message: text,
})

export const readMonth = record({
  items: list(readDate),
  timezone: text,
  programs: list((value: unknown) => value ?? undefined),
  planning_horizon_days: withDefault(number, 45),
})

export const dateState = ({ status }: Pick<SiteDate, 'status'>): string =>
  status.replaceAll('_', ' ')

export const dateTone = ({ status }: Pick<SiteDate, 'status'>): Tone =>
  status === 'published'
    ? 'success'
    : status === 'awaiting_approval'
      ? 'warning'
      : status === 'failed'
        ? 'error'
        : 'neutral'
