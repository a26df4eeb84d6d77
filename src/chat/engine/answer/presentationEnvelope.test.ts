import { expect, test } from 'vitest'
import { validatePresentationEnvelope } from './presentationEnvelope.ts'

const envelope = {
  schema: 'qv_presentation_envelope_v1',
  envelope_id: 'e1',
  created_at: '2026-12-22T09:00:00Z',
  narrative: { before: '', after: 'That is the sum.' },
  exact_payload: null,
  ui_component: null,
  placement: 'none',
  already_embedded: false,
}
const { ui_component: _none, ...incomplete } = envelope

test.each<[string, unknown, string[]]>([
  ['text without a payload', envelope, []],
  ['a payload before the text', { ...envelope, exact_payload: '42', placement: 'before' }, []],
  ['a list instead of an object', [], ['not_an_object']],
  [
    'the placement “after” for a payload that comes first',
    { ...envelope, exact_payload: '42', placement: 'after' },
    ['after_with_reversed_narrative'],
  ],
  ['an empty payload', { ...envelope, exact_payload: '' }, ['invalid_exact_payload']],
  ['a missing field', incomplete, ['invalid_ui_component']],
  [
    'a third text',
    { ...envelope, narrative: { before: '', after: '', note: '' } },
    ['invalid_narrative'],
  ],
  [
    'a payload that the text repeats',
    { ...envelope, exact_payload: 'sum', placement: 'before' },
    ['payload_duplicated_in_narrative'],
  ],
  [
    'an unnamed component with a stray field',
    { ...envelope, ui_component: { size: 1, props: null }, placement: 'before' },
    ['missing_component_name', 'unsupported_component_field', 'invalid_component_props'],
  ],
])('validating a presentation envelope finds all broken rules: %s', (_what, value, errors) => {
  const valid = errors.length === 0
  expect(validatePresentationEnvelope(value)).toEqual({
    valid,
    errors,
    envelope: valid ? value : null,
  })
})
