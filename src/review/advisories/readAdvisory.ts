import { fieldsOf, listOf, maybe, number } from '../../lib/read.ts'
import { wordsOf } from '../record/read.ts'
import type { CodeAdvisory } from './codeAdvisory.ts'

/** `position` names one that has no id. */
export function readAdvisory(value: unknown, position = 0): CodeAdvisory {
  const advisory = fieldsOf(value)
  const basis = (name: string) => ({ status: wordsOf(fieldsOf(advisory[name]).status) })
  const citation = fieldsOf(advisory.direct_web_citation)
  const anchor = fieldsOf(fieldsOf(advisory.document_evidence).anchor)
  const requirement = fieldsOf(advisory.requirement_basis)
  return {
    advisory_uuid: wordsOf(advisory.advisory_uuid) || String(position),
    code_family: wordsOf(advisory.code_family),
    potential_severity: wordsOf(advisory.potential_severity),
    advisory_text: wordsOf(advisory.advisory_text),
    recommended_action: wordsOf(advisory.recommended_action),
    provenance_class: wordsOf(advisory.provenance_class),
    provenance_label: wordsOf(advisory.provenance_label),
    reliance_instruction: wordsOf(advisory.reliance_instruction),
    direct_web_citation: { url: wordsOf(citation.url), title: wordsOf(citation.title) },
    jurisdiction_basis: basis('jurisdiction_basis'),
    edition_basis: basis('edition_basis'),
    applicability_basis: basis('applicability_basis'),
    requirement_basis: {
      status: wordsOf(requirement.status),
      training_cutoff_disclosure: wordsOf(requirement.training_cutoff_disclosure),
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
