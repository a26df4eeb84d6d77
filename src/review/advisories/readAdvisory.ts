/*
 * Turns an untyped response value into a CodeAdvisory. Containers go through toObjectOrEmpty or
 * toArrayOrEmpty and texts through toReadableText, so the result has its nested objects even if
 * the response lacks them. Callers can therefore pass a raw list item without checking it first.
 */
import { toObjectOrEmpty, toArrayOrEmpty, optional, number } from '../../lib/read.ts'
import { toReadableText } from '../record/flatText.ts'
import type { CodeAdvisory } from './codeAdvisory.ts'

/** Parses an advisory from a response. If it has no id, `position` is used instead. */
export function readAdvisory(value: unknown, position = 0): CodeAdvisory {
  const advisory = toObjectOrEmpty(value)
  // Keeps only the status of a basis object and drops its other fields.
  const readStatusOfField = (fieldName: string) => ({
    status: toReadableText(toObjectOrEmpty(advisory[fieldName]).status),
  })
  const citation = toObjectOrEmpty(advisory.direct_web_citation)
  const anchor = toObjectOrEmpty(toObjectOrEmpty(advisory.document_evidence).anchor)
  // Read separately from the other bases, because readStatusOfField would lose the training cutoff
  // disclosure.
  const requirement = toObjectOrEmpty(advisory.requirement_basis)
  // An empty id also falls back to the position. Callers that read a list need to pass distinct
  // positions, since the default gives "0" each time. Page entries that are read as null are
  // filtered out, so the page list holds only numbers.
  return {
    advisory_uuid: toReadableText(advisory.advisory_uuid) || String(position),
    code_family: toReadableText(advisory.code_family),
    potential_severity: toReadableText(advisory.potential_severity),
    advisory_text: toReadableText(advisory.advisory_text),
    recommended_action: toReadableText(advisory.recommended_action),
    provenance_class: toReadableText(advisory.provenance_class),
    provenance_label: toReadableText(advisory.provenance_label),
    reliance_instruction: toReadableText(advisory.reliance_instruction),
    direct_web_citation: {
      url: toReadableText(citation.url),
      title: toReadableText(citation.title),
    },
    jurisdiction_basis: readStatusOfField('jurisdiction_basis'),
    edition_basis: readStatusOfField('edition_basis'),
    applicability_basis: readStatusOfField('applicability_basis'),
    requirement_basis: {
      status: toReadableText(requirement.status),
      training_cutoff_disclosure: toReadableText(requirement.training_cutoff_disclosure),
    },
    document_evidence: {
      anchor: {
        pages: toArrayOrEmpty(anchor.pages)
          .map(optional(number))
          .filter((page) => page !== null),
      },
    },
  }
}
