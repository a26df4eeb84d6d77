/*
 * Matches the names of the compared documents against a table of word patterns and collects the
 * keys of tools that fit. `suggestCompareTools` joins the names into one lower-case text, walks
 * `RULES` and their nested rules, and puts the matches after the base tools. `withDocuments` runs
 * it for a new document list and compares the result with the suggestions stored in the form, so
 * that it can tell new suggestions from earlier ones. The stored suggestions therefore have to be
 * replaced together with the documents.
 */
import { BASE_COMPARE_TOOLS, type ComparedDocument } from '../form.ts'

/**
 * One entry of a tree: if `about` fits, `tools` are suggested and the rules in `and` are tried
 * too.
 */
interface Rule {
  /** What the names of the documents say. */
  about: RegExp
  /**
   * The same key may stand in several rules, because duplicates are dropped at the end.
   */
  tools: readonly string[]
  /** Looked at only where this one fits. */
  and?: readonly Rule[]
}

/**
 * A pattern for these words, wherever they stand. `=` before or after a word keeps letters and digits
 * away from that side; a blank stands for one or none, and `~` for a hyphen too.
 */
function words(list: string): RegExp {
  // Anything but `=`, blank and `~` enters the pattern unescaped, so a regex sign in a word acts
  // as one. An empty entry, as after a trailing comma, would fit every name. For example,
  // `one~line` becomes `one[\s-]?line`, which fits "one-line", "one line" and "oneline".
  const patterns = list.split(',').map((word) =>
    word
      .trim()
      .replaceAll('=', String.raw`\b`)
      .replaceAll(' ', String.raw`\s?`)
      .replaceAll('~', String.raw`[\s-]?`),
  )
  // Without flags the pattern is case-sensitive, so the words have to be lower case like the
  // joined names. A `g` flag would make `test` remember its last position, and results would then
  // depend on earlier calls.
  return new RegExp(patterns.join('|'))
}

/**
 * Splits at each single blank, so a doubled, leading or trailing blank would produce an empty key.
 */
const keys = (list: string) => list.split(' ')

/**
 * Each rule is tested, and several can fit at once; their order only sets the order of the
 * suggestions. Word stems are deliberate input here: `manufactur` fits both "manufacturer" and
 * "manufacturing". The first rule also fits three pairs of digits, as in "23 05 00" or "230500".
 */
const RULES: readonly Rule[] = [
  {
    about: new RegExp(
      `${
        words(
          '=spec=, specification, submittal, drawing, panel board, one~line, conduit, raceway, breaker, =hvac=, electrical, mechanical, telecom, cabling, fiber',
        ).source
      }|\\b\\d{2}\\s?\\d{2}\\s?\\d{2}\\b`,
    ),
    tools: keys(
      'playbook_hvac_submittal playbook_mechanical_spec playbook_electrical_spec playbook_telecom_spec playbook_met_coordination ahri_extract ahri_verify playbook_trade_codes',
    ),
  },
  {
    about: words(
      'contract, agreement, =msa=, =nda=, =sow=, engagement letter, terms of service, eula, =baa=, =dpa=, amendment, addendum',
    ),
    tools: keys('playbook_general_contracts legal_regs_document_search legal_case_search'),
    and: [
      {
        about: words('construction, subcontract, aia'),
        tools: keys('playbook_construction_specs playbook_construction_subcontracts'),
      },
      { about: words('software, saas, api, cloud'), tools: keys('playbook_software_contracts') },
      {
        about: words('lease, tenant, landlord, real estate, easement'),
        tools: keys('playbook_real_estate_contracts'),
      },
      {
        about: words('manufactur, supply, warranty, materials, ucc'),
        tools: keys('playbook_manufacturing_contracts'),
      },
      {
        about: words('marketing, agency, advertis, campaign'),
        tools: keys('playbook_marketing_contracts'),
      },
      {
        about: words('hipaa, baa, healthcare, patient, provider, medical'),
        tools: keys('playbook_healthcare_contracts'),
      },
    ],
  },
  {
    about: words(
      'patient, clinical, provider, =drug=, prescription, medication, medical, hipaa, =ehr=, =emr=, formulary, cms, medicare, medicaid, stark, kickback',
    ),
    tools: keys(
      'playbook_healthcare_contracts playbook_medical_office playbook_primary_care_behavioral healthcare_npi_lookup clinical_drug_label legal_fda_recalls',
    ),
  },
  {
    about: words(
      'mental health, behavioral, counsel, therapy, psych, crisis, suicide, trauma, substance, addiction, social work, case mgmt, child welfare',
    ),
    tools: keys('playbook_mental_health playbook_social_work'),
  },
  {
    about: words(
      'school, student, ferpa, title ix, iep, 504, curriculum, instruction, asca, teacher, faculty, accred',
    ),
    tools: keys('playbook_k12_education playbook_higher_ed playbook_school_counseling'),
  },
  {
    about: words(
      '=water right, =water use, =water quality, easement, wetland, =nepa=, environmental, =hcp=, =cwa=, =esa=, conservation, =biop=, grant, federal award, =2 cfr 200=, usgs, epa',
    ),
    tools: keys(
      'playbook_water_rights playbook_environmental_compliance playbook_conservation_easement playbook_funder_grant environmental_streamflow environmental_water_quality environmental_npdes_search environmental_npdes_compliance',
    ),
  },
  {
    about: words(
      'intake, assessment, protocol, policy, =sop=, playbook, practice, procedure, manual, handbook, training',
    ),
    tools: keys(
      'playbook_social_work playbook_mental_health playbook_law_firm playbook_medical_office',
    ),
  },
  {
    about: words(
      'software, saas, =api=, architecture, =prd=, security, cyber, =mfa=, encrypt, gdpr, ccpa, =soc 2=, iso 27001, nist',
    ),
    tools: keys(
      'playbook_software_contracts playbook_software_dev playbook_cybersecurity playbook_it_support pubhealth_mitre_attack',
    ),
  },
  {
    about: words('osha, safety, fall protection, hazcom, lockout, =ppe=, incident, inspection'),
    tools: keys(
      'playbook_construction_safety pubhealth_osha_standard legal_osha_inspections legal_osha_accidents',
    ),
  },
  {
    about: words('permit, zoning, building code, =bls=, =fmr=, hud, census, municipal'),
    tools: keys('construction_permits legal_state_statute legal_state_bills'),
  },
  {
    about: words(
      'financial, accounting, gaap, aicpa, audit, tax, fiduciary, wealth, invest, broker, advisor, sec=',
    ),
    tools: keys('playbook_accounting_office playbook_wealth_management legal_company_filings'),
  },
]

/** What may help to compare these documents, by their names. */
export function suggestCompareTools(
  documents: readonly Pick<ComparedDocument, 'name'>[],
): string[] {
  // One text for all documents lets a nested rule fit a different document than its parent.
  // "NDA.pdf" and "Lease.pdf" become "nda.pdf lease.pdf": the first name fits the contract rule,
  // the second its lease rule, so `playbook_real_estate_contracts` is suggested as well. A
  // document without a name adds nothing.
  const names = documents.map(({ name }) => (name ?? '').toLowerCase()).join(' ')
  // Calls itself for the nested rules, so a parent's tools come before those of its refinements. A
  // rule without `and` gets an empty list, which ends the recursion.
  const suggested = (rules: readonly Rule[]): string[] =>
    rules
      .filter(({ about }) => about.test(names))
      .flatMap(({ tools, and = [] }) => [...tools, ...suggested(and)])
  // A `Set` keeps the first occurrence, so the base tools stay in front. Without documents no rule
  // fits, and only they are returned.
  return [...new Set([...BASE_COMPARE_TOOLS, ...suggested(RULES)])]
}

interface Suggested {
  /**
   * The tools that are chosen now, including any that were never suggested.
   */
  compare_allowed_tools: readonly string[]
  /**
   * The result for the previous documents, kept to recognize what is new.
   */
  compare_suggested_tools: readonly string[]
}

/** Other documents suggest other tools: those that are new among them are chosen for the user. */
export function withDocuments(
  form: Suggested,
  compare_docs: readonly ComparedDocument[],
): Suggested & { compare_docs: readonly ComparedDocument[] } {
  const suggested = suggestCompareTools(compare_docs)
  // Compares with the earlier suggestions, not with the chosen tools, so that a tool the user has
  // deselected stays deselected. With suggestions a and b and only a chosen, new suggestions a, b
  // and c add just c.
  const isNew = (key: string) => !form.compare_suggested_tools.includes(key)
  // Chosen tools are kept even if no longer suggested, and no maximum is applied here. The result
  // holds three fields only, not the rest of the form.
  return {
    compare_docs,
    compare_suggested_tools: suggested,
    compare_allowed_tools: [
      ...new Set([...form.compare_allowed_tools, ...suggested.filter(isNew)]),
    ],
  }
}
