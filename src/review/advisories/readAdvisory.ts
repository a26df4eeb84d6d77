import { toFields, toList, maybe, number } from '../../lib/read.ts'
import { toFlatText } from '../record/flatText.ts'
import type { CodeAdvisory } from './codeAdvisory.ts'

/** Parses an advisory from a response. If it has no id, `position` is used instead. */
export function readAdvisory(value: unknown, position = 0): CodeAdvisory {
  const advisory = toFields(value)
  const readBasis = (name: string) => ({ status: toFlatText(toFields(advisory[name]).status) })
  const citation = toFields(advisory.direct_web_citation)
  const anchor = toFields(toFields(advisory.document_evidence).anchor)
  const requirement = toFields(advisory.requirement_basis)
  return {
    advisory_uuid: toFlatText(advisory.advisory_uuid) || String(position),
    code_family: toFlatText(advisory.code_family),
    potential_severity: toFlatText(advisory.potential_severity),
    advisory_text: toFlatText(advisory.advisory_text),
    recommended_action: toFlatText(advisory.recommended_action),
    provenance_class: toFlatText(advisory.provenance_class),
    provenance_label: toFlatText(advisory.provenance_label),
    reliance_instruction: toFlatText(advisory.reliance_instruction),
    direct_web_citation: { url: toFlatText(citation.url), title: toFlatText(citation.title) },
    jurisdiction_basis: readBasis('jurisdiction_basis'),
    edition_basis: readBasis('edition_basis'),
    applicability_basis: readBasis('applicability_basis'),
    requirement_basis: {
      status: toFlatText(requirement.status),
      training_cutoff_disclosure: toFlatText(requirement.training_cutoff_disclosure),
    },
    document_evidence: {
      anchor: {
        pages: toList(anchor.pages)
          .map(maybe(number))
          .filter((page) => page !== null),
      },
    },
  }
}
