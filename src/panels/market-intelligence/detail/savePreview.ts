import {
  readAnyValue,
  toObjectOrEmpty,
  flag,
  id,
  idAsIs,
  list,
  optional,
  object,
  partialObject,
  text,
  type Fields,
  type Read,
} from '../../../lib/read.ts'

const readProposal = object({
  key: idAsIs,
  name: text,
  fields: toObjectOrEmpty,
  /** The existing contact for this person, or null if they aren't a contact yet. */
  current: optional(partialObject({ id })),
  /** Whether several existing contacts could be this person. */
  ambiguous: flag,
  /** Whether the person matches a contact that can't be used. */
  linked_unavailable: flag,
  can_edit: flag,
  /**
   * Identifies the version of the proposed contact that the user has seen. Sent back when the
   * contact is saved.
   */
  fingerprint: readAnyValue,
})
export type ContactProposal = Read<typeof readProposal>

/** Lists what would change if the business and its people were saved as a lead and contacts. */
export const readSavePreview = object({
  contacts: list(readProposal),
  /** The lead that was created from this business. */
  lead: optional(
    partialObject({ revision: readAnyValue, can_edit: flag, archived_at: text, deleted_at: text }),
  ),
  lead_fields: toObjectOrEmpty,
  lead_allowed: flag,
  /** Whether the business is linked to a lead that can't be used. */
  lead_unavailable: flag,
  linked_contact_ids: list(id),
})
export type SavePreview = Read<typeof readSavePreview>

export type SaveTarget = 'lead' | 'contact' | 'lead_contact'

export interface FieldChoice {
  field: string
  label: string
  currentValue: string
  newValue: string
}

/**
 * Returns the fields of a lead or contact for which there is a new value. Empty values never
 * replace existing ones.
 */
export const getProposedChanges = (proposed: Fields, existing: Fields): FieldChoice[] =>
  Object.entries(proposed)
    .map(([field, value]) => ({
      field,
      label: field.replaceAll('_', ' '),
      currentValue: formatFieldValue(existing[field]),
      newValue: formatFieldValue(value),
    }))
    .filter(({ currentValue, newValue }) => newValue !== '' && newValue !== currentValue)

function formatFieldValue(value: unknown): string {
  if (value === null || value === undefined) return ''
  return typeof value === 'string' ? value : JSON.stringify(value)
}

/**
 * Returns whether the person can be linked to the lead of the business. If there is no lead yet,
 * linking creates it.
 */
export const canLinkContactToLead = (
  { lead_allowed, lead }: SavePreview,
  { ambiguous, linked_unavailable, can_edit }: ContactProposal,
): boolean =>
  lead_allowed &&
  can_edit &&
  !ambiguous &&
  !linked_unavailable &&
  (!lead || Boolean(lead.can_edit && !lead.archived_at && !lead.deleted_at))

export const isContactLinkedToLead = (
  { linked_contact_ids: linked }: SavePreview,
  { current }: ContactProposal,
) => linked.some((contact) => contact === current?.id)
