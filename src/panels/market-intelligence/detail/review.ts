import {
  asIs,
  fieldsOf,
  flag,
  id,
  idAsIs,
  list,
  maybe,
  record,
  settings,
  text,
  type Fields,
  type Read,
} from '../../../lib/read.ts'

const readProposal = record({
  key: idAsIs,
  name: text,
  fields: fieldsOf,
  /** The contact that this person is already. */
  current: maybe(settings({ id })),
  ambiguous: flag,
  linked_unavailable: flag,
  can_edit: flag,
  /** Tells the service which proposal was read. */
  fingerprint: asIs,
})
export type ContactProposal = Read<typeof readProposal>

/** What saving a business and its people would do, for the user to choose from. */
export const readSaveReview = record({
  contacts: list(readProposal),
  /** The lead that was made of this business. */
  lead: maybe(settings({ revision: asIs, can_edit: flag, archived_at: text, deleted_at: text })),
  lead_fields: fieldsOf,
  lead_allowed: flag,
  lead_unavailable: flag,
  linked_contact_ids: list(id),
})
export type SaveReview = Read<typeof readSaveReview>

export type SaveTarget = 'lead' | 'contact' | 'lead_contact'

export interface FieldChoice {
  field: string
  label: string
  now: string
  next: string
}

/** Which fields would change: an empty proposal changes nothing, nor does one that says the same. */
export const choicesIn = (proposed: Fields, current: Fields): FieldChoice[] =>
  Object.entries(proposed)
    .map(([field, value]) => ({
      field,
      label: field.replaceAll('_', ' '),
      now: textOf(current[field]),
      next: textOf(value),
    }))
    .filter(({ now, next }) => next !== '' && next !== now)

const textOf = (value: unknown): string =>
  typeof value === 'string' ? value : (JSON.stringify(value ?? '') ?? '').replace(/^""$/, '')

/** Whether this person can be tied to the business's lead, made for it if need be. */
export const mayLink = (
  { lead_allowed, lead }: SaveReview,
  { ambiguous, linked_unavailable, can_edit }: ContactProposal,
): boolean =>
  lead_allowed &&
  can_edit &&
  !ambiguous &&
  !linked_unavailable &&
  (!lead || Boolean(lead.can_edit && !lead.archived_at && !lead.deleted_at))

export const isLinked = (
  { linked_contact_ids: linked }: SaveReview,
  { current }: ContactProposal,
) => linked.some((contact) => contact === current?.id)
