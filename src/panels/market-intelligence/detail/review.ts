/** What saving a business and its people would do, for the user to choose from. */
export interface SaveReview {
  contacts?: ContactProposal[]
  /** The lead that was made of this business. */
  lead?: SavedLead | null
  lead_fields?: Fields
  lead_allowed?: boolean
  lead_unavailable?: boolean
  linked_contact_ids?: (number | string)[]
}

type Fields = Record<string, unknown>

interface SavedLead extends Fields {
  revision?: number
  can_edit?: boolean
  archived_at?: string | null
  deleted_at?: string | null
}

export interface ContactProposal {
  key: string
  name: string
  fields?: Fields
  /** The contact that this person is already. */
  current?: (Fields & { id?: number }) | null
  ambiguous?: boolean
  linked_unavailable?: boolean
  can_edit?: boolean
  /** Tells the service which proposal was read. */
  fingerprint?: string
}

export type SaveTarget = 'lead' | 'contact' | 'lead_contact'

export interface FieldChoice {
  field: string
  label: string
  now: string
  next: string
}

/** Which fields would change: an empty proposal changes nothing, nor does one that says the same. */
export const choicesIn = (proposed: Fields = {}, current: Fields = {}): FieldChoice[] =>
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
  Boolean(lead_allowed && can_edit) &&
  !ambiguous &&
  !linked_unavailable &&
  (!lead || Boolean(lead.can_edit && !lead.archived_at && !lead.deleted_at))

export const isLinked = ({ linked_contact_ids = [] }: SaveReview, { current }: ContactProposal) =>
  linked_contact_ids.some((id) => Number(id) === Number(current?.id))
