/*
 * Maps words in the names of documents to the tools suggested for comparing them. The names are
 * joined into one lowercase text, each top-level rule in the table is tested against it, and
 * matching rules add their tools after the base tools. When the list of documents changes, the new
 * suggestions are compared with the ones stored in the form, so that only tools that weren't
 * suggested before get selected. The form therefore has to keep both lists from one change to the
 * next.
 */
import { BASE_COMPARE_TOOLS, type ComparedDocument } from '../form.ts'

/**
 * Matching rules add up: a match neither stops later rules nor replaces their tools, and subrules
 * extend the tools of their parent.
 */
interface Rule {
  /**
   * Pattern for the names of the documents to compare. If any name matches, `tools` are suggested.
   */
  pattern: RegExp
  /**
   * The same tool may appear in several rules, because `suggestCompareTools` removes duplicates.
   */
  tools: readonly string[]
  /** More rules, which are only tested if the pattern of this rule matches. */
  subrules?: readonly Rule[]
}

/**
 * Returns a pattern that matches any of these comma-separated words. `=` stands for a word
 * boundary, a space for an optional space, and `~` for an optional space or hyphen.
 */
function createWordsPattern(commaSeparatedWords: string): RegExp {
  // Words are not escaped, so other regex characters keep their special meaning. Without `=`, a
  // word also matches inside longer ones: `manufactur` finds "manufacturing". `one~line` becomes
  // `one[\s-]?line`, which matches "one line", "one-line" and "oneline".
  const patterns = commaSeparatedWords.split(',').map((word) =>
    word
      .trim()
      .replaceAll('=', String.raw`\b`)
      .replaceAll(' ', String.raw`\s?`)
      .replaceAll('~', String.raw`[\s-]?`),
  )
  // There is no `i` flag, so words must be lowercase, like the names they are tested on. Without a
  // `g` flag, `test` keeps no position between calls, so the patterns can be reused. An empty
  // word, such as after a trailing comma, would match every name.
  return new RegExp(patterns.join('|'))
}

/**
 * The first rule joins this with `SPECIFICATION_NUMBER` through `source`, which leaves out flags:
 * a flag added here would have no effect there.
 */
const CONSTRUCTION_WORDS = createWordsPattern(
  '=spec=, specification, submittal, drawing, panel board, one~line, conduit, raceway, breaker, =hvac=, electrical, mechanical, telecom, cabling, fiber',
)
/** Number of a section in a construction specification, such as "26 05 19". */
const SPECIFICATION_NUMBER = /\b\d{2}\s?\d{2}\s?\d{2}\b/

/**
 * The order decides only the order of the suggestions. For "saas agreement.pdf", the contract rule
 * adds its three tools and `playbook_software_contracts` from a subrule, then the software rule
 * adds its four others.
 */
const RULES: readonly Rule[] = [
  {
    pattern: new RegExp(`${CONSTRUCTION_WORDS.source}|${SPECIFICATION_NUMBER.source}`),
    tools: [
      'playbook_hvac_submittal',
      'playbook_mechanical_spec',
      'playbook_electrical_spec',
      'playbook_telecom_spec',
      'playbook_met_coordination',
      'ahri_extract',
      'ahri_verify',
      'playbook_trade_codes',
    ],
  },
  {
    pattern: createWordsPattern(
      'contract, agreement, =msa=, =nda=, =sow=, engagement letter, terms of service, eula, =baa=, =dpa=, amendment, addendum',
    ),
    tools: ['playbook_general_contracts', 'legal_regs_document_search', 'legal_case_search'],
    subrules: [
      {
        pattern: createWordsPattern('construction, subcontract, aia'),
        tools: ['playbook_construction_specs', 'playbook_construction_subcontracts'],
      },
      {
        pattern: createWordsPattern('software, saas, api, cloud'),
        tools: ['playbook_software_contracts'],
      },
      {
        pattern: createWordsPattern('lease, tenant, landlord, real estate, easement'),
        tools: ['playbook_real_estate_contracts'],
      },
      {
        pattern: createWordsPattern('manufactur, supply, warranty, materials, ucc'),
        tools: ['playbook_manufacturing_contracts'],
      },
      {
        pattern: createWordsPattern('marketing, agency, advertis, campaign'),
        tools: ['playbook_marketing_contracts'],
      },
      {
        pattern: createWordsPattern('hipaa, baa, healthcare, patient, provider, medical'),
        tools: ['playbook_healthcare_contracts'],
      },
    ],
  },
  {
    pattern: createWordsPattern(
      'patient, clinical, provider, =drug=, prescription, medication, medical, hipaa, =ehr=, =emr=, formulary, cms, medicare, medicaid, stark, kickback',
    ),
    tools: [
      'playbook_healthcare_contracts',
      'playbook_medical_office',
      'playbook_primary_care_behavioral',
      'healthcare_npi_lookup',
      'clinical_drug_label',
      'legal_fda_recalls',
    ],
  },
  {
    pattern: createWordsPattern(
      'mental health, behavioral, counsel, therapy, psych, crisis, suicide, trauma, substance, addiction, social work, case mgmt, child welfare',
    ),
    tools: ['playbook_mental_health', 'playbook_social_work'],
  },
  {
    pattern: createWordsPattern(
      'school, student, ferpa, title ix, iep, 504, curriculum, instruction, asca, teacher, faculty, accred',
    ),
    tools: ['playbook_k12_education', 'playbook_higher_ed', 'playbook_school_counseling'],
  },
  {
    pattern: createWordsPattern(
      '=water right, =water use, =water quality, easement, wetland, =nepa=, environmental, =hcp=, =cwa=, =esa=, conservation, =biop=, grant, federal award, =2 cfr 200=, usgs, epa',
    ),
    tools: [
      'playbook_water_rights',
      'playbook_environmental_compliance',
      'playbook_conservation_easement',
      'playbook_funder_grant',
      'environmental_streamflow',
      'environmental_water_quality',
      'environmental_npdes_search',
      'environmental_npdes_compliance',
    ],
  },
  {
    pattern: createWordsPattern(
      'intake, assessment, protocol, policy, =sop=, playbook, practice, procedure, manual, handbook, training',
    ),
    tools: [
      'playbook_social_work',
      'playbook_mental_health',
      'playbook_law_firm',
      'playbook_medical_office',
    ],
  },
  {
    pattern: createWordsPattern(
      'software, saas, =api=, architecture, =prd=, security, cyber, =mfa=, encrypt, gdpr, ccpa, =soc 2=, iso 27001, nist',
    ),
    tools: [
      'playbook_software_contracts',
      'playbook_software_dev',
      'playbook_cybersecurity',
      'playbook_it_support',
      'pubhealth_mitre_attack',
    ],
  },
  {
    pattern: createWordsPattern(
      'osha, safety, fall protection, hazcom, lockout, =ppe=, incident, inspection',
    ),
    tools: [
      'playbook_construction_safety',
      'pubhealth_osha_standard',
      'legal_osha_inspections',
      'legal_osha_accidents',
    ],
  },
  {
    pattern: createWordsPattern(
      'permit, zoning, building code, =bls=, =fmr=, hud, census, municipal',
    ),
    tools: ['construction_permits', 'legal_state_statute', 'legal_state_bills'],
  },
  {
    pattern: createWordsPattern(
      'financial, accounting, gaap, aicpa, audit, tax, fiduciary, wealth, invest, broker, advisor, sec=',
    ),
    tools: ['playbook_accounting_office', 'playbook_wealth_management', 'legal_company_filings'],
  },
]

/** Suggests tools for comparing these documents, based on their names. */
export function suggestCompareTools(
  documents: readonly Pick<ComparedDocument, 'name'>[],
): string[] {
  // All names are tested as one text, so a rule and its subrule can match through different
  // documents: "msa.pdf" and "lease.docx" together suggest `playbook_real_estate_contracts`.
  // Without documents, the text is empty and only the base tools remain.
  const names = documents.map(({ name }) => (name ?? '').toLowerCase()).join(' ')
  // Calls itself for subrules, so their tools come directly after those of their parent and before
  // the next rule's.
  const getToolsOfMatchingRules = (rules: readonly Rule[]): string[] =>
    rules
      .filter(({ pattern }) => pattern.test(names))
      .flatMap(({ tools, subrules = [] }) => [...tools, ...getToolsOfMatchingRules(subrules)])
  // A `Set` keeps the first occurrence, so base tools stay in front.
  return [...new Set([...BASE_COMPARE_TOOLS, ...getToolsOfMatchingRules(RULES)])]
}

interface CompareTools {
  /**
   * The selected tools. Changing the documents only adds to them, even if a tool is no longer
   * suggested.
   */
  compare_allowed_tools: readonly string[]
  /**
   * The suggestions from the previous change, needed to recognize new ones.
   */
  compare_suggested_tools: readonly string[]
}

/**
 * Returns the changes to the routine's form after the user has added or removed documents to
 * compare. Tools that are newly suggested for them are selected automatically.
 */
export function getChangesToDocumentsAndTools(
  form: CompareTools,
  compare_docs: readonly ComparedDocument[],
): CompareTools & { compare_docs: readonly ComparedDocument[] } {
  // Based on the whole new list, so removing a document can also remove suggestions.
  const suggested = suggestCompareTools(compare_docs)
  // Compares with the earlier suggestions rather than the selected tools, so a tool that the user
  // has deselected stays off. With A and B suggested and only A selected, a new suggestion C leads
  // to A and C. A tool that drops out and is suggested again later counts as new.
  const isNewSuggestion = (key: string) => !form.compare_suggested_tools.includes(key)
  // These fields belong together: if the suggestions weren't stored along with the documents, the
  // next change would select deselected tools again.
  return {
    compare_docs,
    compare_suggested_tools: suggested,
    compare_allowed_tools: [
      ...new Set([...form.compare_allowed_tools, ...suggested.filter(isNewSuggestion)]),
    ],
  }
}
