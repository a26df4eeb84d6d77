import { toFields, toList, maybe, number } from '../../lib/read.ts'
import { flatText } from '../record/flatText.ts'
import type { CodeAdvisory } from './codeAdvisory.ts'

/** `position` identifies an advisory that has no id. */
export function readAdvisory(value: unknown, position = 0): CodeAdvisory {
  const advisory = toFields(value)
  const readBasis = (name: string) => ({ status: flatText(toFields(advisory[name]).status) })
  const citation = toFields(advisory.direct_web_citation)
  const anchor = toFields(toFields(advisory.document_evidence).anchor)
  const requirement = toFields(advisory.requirement_basis)
  return {
    advisory_uuid: flatText(advisory.advisory_uuid) || String(position),
    code_family: flatText(advisory.code_family),
    potential_severity: flatText(advisory.potential_severity),
    advisory_text: flatText(advisory.advisory_text),
    recommended_action: flatText(advisory.recommended_action),
    provenance_class: flatText(advisory.provenance_class),
    provenance_label: flatText(advisory.provenance_label),
    reliance_instruction: flatText(advisory.reliance_instruction),
    direct_web_citation: { url: flatText(citation.url), title: flatText(citation.title) },
    jurisdiction_basis: readBasis('jurisdiction_basis'),
    edition_basis: readBasis('edition_basis'),
    applicability_basis: readBasis('applicability_basis'),
    requirement_basis: {
      status: flatText(requirement.status),
      training_cutoff_disclosure: flatText(requirement.training_cutoff_disclosure),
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
