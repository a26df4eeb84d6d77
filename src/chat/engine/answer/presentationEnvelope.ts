import { isObjectWithFields, type Fields } from '../../../lib/read.ts'

export interface EnvelopeCheck {
  valid: boolean
  /** Codes of the errors in the envelope, without duplicates. */
  errors: string[]
  envelope: Fields | null
}

const isBlankOrNotString = (value: unknown) => typeof value !== 'string' || value.trim() === ''
const hasKey = (object: Fields, key: string) => Object.hasOwn(object, key)
const hasOnlyKeys = (object: Fields, keys: string[]) =>
  Object.keys(object).every((key) => keys.includes(key))

/**
 * Validates an envelope, which contains the exact output of a tool and the assistant's text before
 * and after it. If the envelope breaks any rule, the result doesn't contain it.
 */
export function validatePresentationEnvelope(value: unknown): EnvelopeCheck {
  if (!isObjectWithFields(value)) return { valid: false, errors: ['not_an_object'], envelope: null }
  const errors = [...findFormatErrors(value), ...getBrokenNarrativeRuleCodes(value)]
  const valid = errors.length === 0
  return { valid, errors, envelope: valid ? value : null }
}

function findFormatErrors(envelope: Fields): string[] {
  const { exact_payload: text, ui_component: component, placement } = envelope
  const hasText = typeof text === 'string' && text !== ''
  const hasPayload = hasText || isObjectWithFields(component)
  const props =
    isObjectWithFields(component) && hasKey(component, 'props') ? component['props'] : {}
  return getBrokenRuleCodes({
    unsupported_schema: envelope['schema'] !== 'qv_presentation_envelope_v1',
    missing_envelope_id: isBlankOrNotString(envelope['envelope_id']),
    missing_created_at: isBlankOrNotString(envelope['created_at']),
    invalid_narrative: !readNarrativeAroundPayload(envelope),
    invalid_exact_payload: text !== null && !hasText,
    invalid_ui_component: component !== null && !isObjectWithFields(component),
    multiple_payload_owners: hasText && isObjectWithFields(component),
    missing_component_name:
      isObjectWithFields(component) && isBlankOrNotString(component['component']),
    unsupported_component_field:
      isObjectWithFields(component) && !hasOnlyKeys(component, ['component', 'key', 'props']),
    invalid_component_props: !isObjectWithFields(props),
    invalid_placement: !['before', 'after', 'between', 'none'].includes(placement as string),
    invalid_embedded_state: typeof envelope['already_embedded'] !== 'boolean',
    embedded_without_payload: envelope['already_embedded'] === true && !hasPayload,
    narrative_requires_none: !hasPayload && placement !== 'none',
    payload_requires_placement: hasPayload && placement === 'none',
  })
}

function getBrokenNarrativeRuleCodes(envelope: Fields): string[] {
  const narrative = readNarrativeAroundPayload(envelope)
  if (!narrative) return []
  const { exact_payload: text, ui_component: component, placement } = envelope
  const { before, after } = narrative
  const payload = typeof text === 'string' ? text : ''
  return getBrokenRuleCodes({
    unbounded_between:
      placement === 'between' && (isBlankOrNotString(before) || isBlankOrNotString(after)),
    before_without_following_narrative: placement === 'before' && isBlankOrNotString(after),
    after_with_reversed_narrative:
      placement === 'after' && isBlankOrNotString(before) && !isBlankOrNotString(after),
    empty_envelope:
      !payload &&
      !isObjectWithFields(component) &&
      isBlankOrNotString(before) &&
      isBlankOrNotString(after),
    payload_duplicated_in_narrative:
      payload !== '' && (before.includes(payload) || after.includes(payload)),
  })
}

function readNarrativeAroundPayload({
  narrative,
}: Fields): { before: string; after: string } | null {
  if (!isObjectWithFields(narrative) || !hasOnlyKeys(narrative, ['before', 'after'])) return null
  const { before, after } = narrative
  return typeof before === 'string' && typeof after === 'string' ? { before, after } : null
}

const getBrokenRuleCodes = (isBrokenByCode: Record<string, boolean>) =>
  Object.keys(isBrokenByCode).filter((code) => isBrokenByCode[code])
