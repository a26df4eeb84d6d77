import {
  asIs,
  toFields,
  flag,
  id,
  idAsIs,
  list,
  maybe,
  record,
  partialRecord,
  text,
  type Fields,
  type Read,
} from '../../../lib/read.ts'

const readProposal = record({
  key: idAsIs,
  name: text,
  fields: toFields,
  /** The existing contact of this person. */
  current: maybe(partialRecord({ id })),
  ambiguous: flag,
  linked_unavailable: flag,
  can_edit: flag,
  /** Sent back when saving, to identify the version of the proposal that the user has seen. */
  fingerprint: asIs,
})
export type ContactProposal = Read<typeof readProposal>

/** Changes that saving a business and its people would make. The user chooses from them. */
export const readSaveReview = record({
  contacts: list(readProposal),
  /** The lead that was created from this business. */
  lead: maybe(
    partialRecord({ revision: asIs, can_edit: flag, archived_at: text, deleted_at: text }),
  ),
  lead_fields: toFields,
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

/** Returns the fields that would change. Empty and identical values are left out. */
export const getFieldChoices = (proposed: Fields, current: Fields): FieldChoice[] =>
  Object.entries(proposed)
    .map(([field, value]) => ({
      field,
      label: field.replaceAll('_', ' '),
      now: toText(current[field]),
      next: toText(value),
    }))
    .filter(({ now, next }) => next !== '' && next !== now)

const toText = (value: unknown): string =>
  typeof value === 'string' ? value : (JSON.stringify(value ?? '') ?? '').replace(/^""$/, '')

/**
 * Returns whether the person can be linked to the business's lead. If there is none, it's created.
 */
export const canLink = (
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
