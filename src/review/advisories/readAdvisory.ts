import { fieldsOf, listOf, maybe, number } from '../../lib/read.ts'
import { flatText } from '../record/flatText.ts'
import type { CodeAdvisory } from './codeAdvisory.ts'

/** `position` identifies an advisory that has no id. */
export function readAdvisory(value: unknown, position = 0): CodeAdvisory {
  const advisory = fieldsOf(value)
  const basis = (name: string) => ({ status: flatText(fieldsOf(advisory[name]).status) })
  const citation = fieldsOf(advisory.direct_web_citation)
  const anchor = fieldsOf(fieldsOf(advisory.document_evidence).anchor)
  const requirement = fieldsOf(advisory.requirement_basis)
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
    jurisdiction_basis: basis('jurisdiction_basis'),
    edition_basis: basis('edition_basis'),
    applicability_basis: basis('applicability_basis'),
    requirement_basis: {
      status: flatText(requirement.status),
      training_cutoff_disclosure: flatText(requirement.training_cutoff_disclosure),
    },
    document_evidence: {
      anchor: {
        pages: listOf(anchor.pages)
          .map(maybe(number))
          .filter((page) => page !== null),
      },
    },
  }
}
