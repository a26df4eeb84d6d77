import {
  anyId,
  readAnyValue,
  toObjectOrEmpty,
  flag,
  idAsIs,
  list,
  optional,
  number,
  object,
  text,
  parseJsonIfText,
  type Read,
} from '../../../../lib/read.ts'
import { LIST_FIELDS } from '../workspace/siteRows.ts'

/** Reads the result of screening a message. */
export const readScreeningResult = object({
  /**
   * Result of the screening: "spam", "legitimate", "lead" or another status. Empty if there is
   * none.
   */
  status: text,
  reason: text,
  /**
   * Version of the screening result. It is sent when the user labels the message as spam or
   * legitimate. The site rejects labels that are based on an older version.
   */
  revision: optional(idAsIs),
  /** The label that a person has given to the message. Empty if no one has labeled it. */
  human_label: readAnyValue,
})

/** A message that a visitor has sent. */
export type SiteMessage = Read<typeof readMessage>
export const readMessage = object({
  id: idAsIs,
  title: text,
  label: text,
  name: text,
  summary: text,
  status: text,
  created_at: text,
  error_message: text,
  payload_json: readAnyValue,
  moderation: optional(readScreeningResult),
})

/** Settings for screening messages. */
export type ScreeningSettings = Read<typeof readScreeningSettings>
const readScreeningSettings = object({
  ai_enabled: flag,
  auto_leads: flag,
  guidance: text,
  /** User who gets the leads that are added automatically. */
  owner_user_id: optional(anyId),
})

export type MessagesResponse = Read<typeof readMessages>
export const readMessages = object({
  ...LIST_FIELDS,
  items: list(readMessage),
  options: object({ prefilter: flag }),
  counts: object({ spam: number, pending: number, review: number }),
  /** Settings for screening messages. Null if the site doesn't support them. */
  settings: optional(readScreeningSettings),
  upgrade_required: flag,
})

/** Returns the visitor's answers, each with the name of its field. */
export const getSubmittedFormFields = ({
  payload_json,
}: SiteMessage): [name: string, value: string][] =>
  Object.entries(toObjectOrEmpty(parseJsonIfText(payload_json))).map(([name, value]) => [
    name,
    typeof value === 'string' ? value : JSON.stringify(value),
  ])

/** Returns the URL of the forms page in the site's admin. */
export const getFormsAdminUrl = (adminUrl: string): string =>
  `${adminUrl}${adminUrl.includes('?') ? '&' : '?'}tab=forms`

/** Returns what to tell the user after they have requested a review by Quorvin. */
export function getReviewRequestMessage(response: unknown): string {
  const state = text(toObjectOrEmpty(response)['state'])
  if (state === 'reviewed') return 'This message has already been reviewed.'
  if (state === 'queued' || state === 'running') return 'Review queued. Refresh shortly.'
  return `Review status: ${state || 'unconfirmed'}. Refresh to check.`
}

/** Returns what to tell the user: that the message is a lead now, or why it isn't. */
export function getLeadCaptureMessage(response: unknown): string {
  const { captured, message } = toObjectOrEmpty(response)
  return captured === true ? 'Saved in Lead Tracker with website and form source.' : text(message)
}
