/*
 * Checks the two strings built from an advisory: the subject, which leaves out missing parts, and
 * the evidence line, which names them.
 */
import { expect, test } from 'vitest'
import { describeAdvisoryEvidence, summarizeCodeAdvisory } from './codeAdvisory.ts'

/**
 * Builds just the nested page list for spreading into a case, so onPages(4, 7) gives an anchor
 * with the pages [4, 7].
 */
const onPages = (...pages: number[]) => ({ document_evidence: { anchor: { pages } } })

test.each([
  [
    { code_family: 'irc', potential_severity: 'high', ...onPages(4) },
    'IRC · potential HIGH · page 4',
  ],
  [{ potential_severity: 'low', ...onPages(4, 7) }, 'potential LOW · pages 4, 7'],
  [{ code_family: 'nec', document_evidence: null }, 'NEC'],
])('the advisory %j has the subject "%s"', (advisory, subject) => {
  // The type requires an id, but the cases leave it out because it doesn't affect the subject.
  expect(summarizeCodeAdvisory({ advisory_uuid: 'a', ...advisory })).toBe(subject)
})

test('the description of a building code advisory says which of its facts are unknown, such as the jurisdiction', () => {
  expect(describeAdvisoryEvidence({ advisory_uuid: 'a', edition_basis: { status: '2021' } })).toBe(
    'Jurisdiction unknown · edition 2021 · requirement model knowledge · applicability unknown',
  )
})
