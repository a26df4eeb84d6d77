interface Basis {
  status?: string | null
}

export interface CodeAdvisory {
  advisory_uuid: string
  code_family?: string | null
  potential_severity?: string | null
  advisory_text?: string | null
  recommended_action?: string | null
  /**
   * Whether the advisory's source was verified: "verified_source", or another value if the user
   * still has to verify it.
   */
  provenance_class?: string | null
  provenance_label?: string | null
  reliance_instruction?: string | null
  direct_web_citation?: { url?: string | null; title?: string | null } | null
  jurisdiction_basis?: Basis | null
  edition_basis?: Basis | null
  requirement_basis?: (Basis & { training_cutoff_disclosure?: string | null }) | null
  applicability_basis?: Basis | null
  document_evidence?: { anchor?: { pages?: readonly number[] | null } | null } | null
}

/**
 * Returns the building code, severity and pages of an advisory, for example "IRC · potential HIGH ·
 * pages 4, 7".
 */
export function summarizeCodeAdvisory(advisory: CodeAdvisory): string {
  const { code_family: family, potential_severity: severity, document_evidence } = advisory
  const pages = document_evidence?.anchor?.pages ?? []
  return [
    family?.toUpperCase(),
    severity && `potential ${severity.toUpperCase()}`,
    pages.length > 0 && `${pages.length === 1 ? 'page' : 'pages'} ${pages.join(', ')}`,
  ]
    .filter(Boolean)
    .join(' · ')
}

/**
 * Returns what each part of the advisory is based on, for example "Jurisdiction unknown · edition
 * 2021".
 */
export function describeAdvisoryEvidence(advisory: CodeAdvisory): string {
  return [
    `Jurisdiction ${advisory.jurisdiction_basis?.status || 'unknown'}`,
    `edition ${advisory.edition_basis?.status || 'unsourced'}`,
    `requirement ${advisory.requirement_basis?.status || 'model knowledge'}`,
    `applicability ${advisory.applicability_basis?.status || 'unknown'}`,
  ].join(' · ')
}
