import {
  anyId,
  asIs,
  fieldsOf,
  flag,
  idAsIs,
  list,
  maybe,
  number,
  record,
  text,
  parseJsonText,
  type Read,
} from '../../../../lib/read.ts'
import { LIST_FIELDS } from '../workspace/sections.ts'

/** What was found out about a message. */
export const readModeration = record({
  /** `spam`, `legitimate`, `lead`, another word, or nothing yet. */
  status: text,
  reason: text,
  /** Goes back with each label: the site refuses one that was made over an older one. */
  revision: maybe(idAsIs),
  /** Somebody has labelled it. */
  human_label: asIs,
})

/** A message that a visitor has sent. */
export type SiteMessage = Read<typeof readMessage>
export const readMessage = record({
  id: idAsIs,
  title: text,
  label: text,
  name: text,
  summary: text,
  status: text,
  created_at: text,
  error_message: text,
  payload_json: asIs,
  moderation: maybe(readModeration),
})

/** How messages are screened. */
export type Screening = Read<typeof readScreening>
const readScreening = record({
  ai_enabled: flag,
  auto_leads: flag,
  guidance: text,
  /** To whom leads go by themselves. */
  owner_user_id: maybe(anyId),
})

export type Messages = Read<typeof readMessages>
export const readMessages = record({
  ...LIST_FIELDS,
  items: list(readMessage),
  options: record({ prefilter: flag }),
  counts: record({ spam: number, pending: number, review: number }),
  /** Missing where the site can't keep them. */
  settings: maybe(readScreening),
  upgrade_required: flag,
})

/** What the visitor filled in, field by field. */
export const answersIn = ({ payload_json }: SiteMessage): [name: string, value: string][] =>
  Object.entries(fieldsOf(parseJsonText(payload_json))).map(([name, value]) => [
    name,
    typeof value === 'string' ? value : JSON.stringify(value),
  ])

/** The forms in the site's own admin. */
export const formsAdmin = (address: string): string =>
  `${address}${address.includes('?') ? '&' : '?'}tab=forms`

/** Says what became of the wish that Quorvin looks at a message. */
export function readReview(answer: unknown): string {
  const state = text(fieldsOf(answer)['state'])
  if (state === 'reviewed') return 'This message has already been reviewed.'
  if (state === 'queued' || state === 'running') return 'Review queued. Refresh shortly.'
  return `Review status: ${state || 'unconfirmed'}. Refresh to check.`
}

/** Says whether a message is a lead now, or why it isn't. */
export function readLead(answer: unknown): string {
  const { captured, message } = fieldsOf(answer)
  return captured === true ? 'Saved in Lead Tracker with website and form source.' : text(message)
}
