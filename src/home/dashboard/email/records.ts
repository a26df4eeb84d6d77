import {
  flag,
  idAsIs,
  list,
  optional,
  number,
  withDefault,
  type Read,
  object,
  text,
  textId,
} from '../../../lib/read.ts'
import { readEmailUpdate } from '../records.ts'

const readItem = object({
  id: idAsIs,
  from: text,
  subject: text,
  excerpt: text,
  occurred_at: text,
  reasons: list(text),
  account_labels: list(text),
  urgent: flag,
  reviewed: flag,
  request_id: optional(number),
  request_type: text,
  source_url: text,
})

export type EmailItem = Read<typeof readItem>

const readAccount = object({
  uuid: textId,
  watch_count: number,
  state: text,
  message: text,
  last_checked_at: text,
})

/** The user's priority emails, and the state of the inboxes that are monitored for them. */
export const readActivity = object({
  items: list(readItem),
  accounts: list(readAccount),
  to_review: number,
  review_available: withDefault(flag, true),
  monitoring_available: withDefault(flag, true),
  /** True if there are more messages than `items` contains. */
  limited: flag,
  error: text,
  refreshed_at: text,
  /** When the inboxes were last reviewed, and when the next review is scheduled. */
  working_state: optional(
    object({
      sources: list(
        object({ connection_uuid: textId, label: text, last_checked_at: text, status: text }),
      ),
      next_scheduled_at: text,
      schedule_note: text,
    }),
  ),
  /**
   * Accounts and inbox checks that were loaded together with the messages. They are newer than
   * those in the dashboard's email section.
   */
  email: optional(readEmailUpdate),
})

export type EmailActivity = Read<typeof readActivity>
