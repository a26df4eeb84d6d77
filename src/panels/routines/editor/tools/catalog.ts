/**
 * A checkbox in the list of tools. It can select several tools at once if they are only useful
 * together.
 */
export interface ToolRow {
  /**
   * Identifiers that end up in the routine's selection; label and hint are for display only. The
   * picker treats the keys of a row as one unit: the Jira row has four and counts as checked only
   * when all four are selected. The list must not be empty, because a test over no keys succeeds
   * and the row would look checked from the start. A key may occur in more than one row:
   * contact_lookup is offered under research and again under CRM, and since both rows look at the
   * same selection, they are checked and unchecked together.
   */
  keys: readonly string[]
  /**
   * Text next to the checkbox, and also the React key of the row among its siblings. Two rows in
   * the same bundle, or directly in the same group, therefore need different labels, or React
   * can't tell them apart. The same label in different lists does no harm: "Committee reports"
   * occurs in the bundle for statutes and in the one for Congress.gov tracking, with a different
   * tool key in each. The selection holds keys and not labels, so a label can be reworded without
   * changing what a routine has selected.
   */
  label: string
  /**
   * Help text of the checkbox. The picker replaces the placeholder {persona} with the name of the
   * persona, so for a persona called Ada, "{persona}'s own company directory + history" is shown
   * as "Ada's own company directory + history". Only the first occurrence is replaced, so a hint
   * can use the placeholder once. The spelling has to match exactly, braces included, or the
   * placeholder is shown to the user as it stands. Without a hint, the checkbox gets no help text.
   */
  hint?: string
  /** The tool is only shown if this external service is connected. */
  integration?: string
}

/** Related tools with a common checkbox. Each one can also be selected on its own. */
export interface ToolBundle {
  /**
   * Serves three purposes in the picker: it is the title of the collapsible section, the React key
   * of the bundle within its group, and part of the accessible name of the common checkbox, for
   * example "All of Weather conditions". That checkbox stands beside the section and has no
   * visible label of its own, so the wording should still make sense after "All of". Bundles and
   * single tools of a group are rendered in one list, so a bundle's label must also differ from
   * the labels of the single tools next to it.
   */
  label: string
  /**
   * Shown inside the section, above the tools. The place for a hint in the section's heading is
   * taken by the counter, such as "2 / 6". Unlike the hint of a single tool, this text is rendered
   * unchanged, so a {persona} placeholder would stay visible here. If it is missing, the paragraph
   * is left out entirely.
   */
  hint?: string
  /**
   * The common checkbox works on the keys of all these tools together. The weather bundle has six
   * tools with one key each: with none selected the checkbox is empty, with two it is in the mixed
   * state and the counter reads "2 / 6", and with six it is checked. The list needs at least one
   * tool, because zero selected out of zero would also count as complete. Its members are plain
   * rows, so bundles can't be nested. Their order here is the order on screen.
   */
  tools: readonly ToolRow[]
}

/**
 * One collapsible section of the picker, and the top level of a hierarchy with at most three
 * levels: a group contains rows, and a row is either a single tool or a bundle of tools. Groups
 * only arrange the display. The selection is a flat list of tool keys that doesn't record the
 * group, so a tool can be moved to another group without any change to the routines that use it.
 */
export interface ToolGroup {
  /**
   * Identifies the group in code, while the title is what the user reads. It is the React key of
   * the section, so it must be unique in the catalog. The picker also compares it with 'playbooks'
   * to decide whether to show the introduction about industries. Because the type is a plain
   * string, the compiler wouldn't notice if that key were renamed in just one of the two places;
   * the introduction would simply no longer appear.
   */
  key: string
  /**
   * Heading of the section. No code in the picker compares it with anything, so it can be reworded
   * freely, unlike the key.
   */
  title: string
  /**
   * Single tools and bundles can be mixed in any order, and the picker displays them in that
   * order: the research group starts with two single tools, followed by the weather bundle. There
   * is no field that states the kind of a row. The picker checks whether the object has a tools
   * property and renders a bundle if so, a single checkbox otherwise. A single tool must therefore
   * never be given a property called tools, not even an undefined one, since the check looks for
   * the name and not the value.
   */
  rows: readonly (ToolRow | ToolBundle)[]
}

/**
 * Readonly at each level, from the groups down to the lists of keys, because the catalog is one
 * constant shared by all code that imports it. A change made in place by one user of it would show
 * up for the others. The protection exists at compile time only; nothing is frozen at runtime.
 * Code that needs a reduced catalog has to build a new array, for example with filter.
 */
export type RoutineToolCatalog = readonly ToolGroup[]

/**
 * Builds a row for a single checkbox by adding the options to the keys and the label. The call for
 * reading email gives an object with keys ['read_my_email'], the label 'Read my email' and
 * integration 'email', but no hint property. The options type admits just hint and integration, so
 * a call can't accidentally replace the keys or the label through the spread. Both helpers are
 * constants that the catalog calls while the module loads, so they have to stay above it; further
 * down, they would not be initialized yet and the import would fail.
 */
const defineRoutineTool = (
  keys: readonly string[],
  label: string,
  options: Pick<ToolRow, 'hint' | 'integration'> = {},
): ToolRow => ({ keys, label, ...options })

/**
 * Builds a bundle from short tuples of key, label and optional hint. ['weather_current', 'Current
 * conditions'] becomes a row with keys ['weather_current'] and that label. Each tuple gives
 * exactly one key and has no place for an integration, so a tool that needs several keys or a
 * connected service can't be described this way. The bundle's hint comes before the long list of
 * tools and can't be omitted; null stands for none, as in the OSHA bundle. Spreading null adds
 * nothing, so the object then has no hint property at all. The tuple's label is called name inside
 * the callback to keep it apart from the bundle's label.
 */
const defineToolBundle = (
  label: string,
  hint: string | null,
  tools: readonly (readonly [key: string, label: string, hint?: string])[],
): ToolBundle => ({
  label,
  ...(hint && { hint }),
  tools: tools.map(([key, name, note]) =>
    defineRoutineTool([key], name, note ? { hint: note } : {}),
  ),
})

/** All tools that a routine may use, grouped by topic. */
export const ROUTINE_TOOL_CATALOG: RoutineToolCatalog = [
  {
    key: 'research',
    title: 'Research & discovery',
    rows: [
      defineRoutineTool(['web_search'], 'Search the web'),
      defineRoutineTool(['company_market_lookup'], 'Look up company & market info'),
      defineToolBundle('Weather conditions', 'National Weather Service', [
        ['weather_current', 'Current conditions'],
        ['weather_forecast', 'Multi-day forecast'],
        ['weather_hourly', 'Hourly forecast'],
        ['weather_alerts', 'Severe weather alerts'],
        ['weather_historical', 'Historical weather (NOAA)'],
        ['weather_drought', 'Drought monitor'],
      ]),
      defineRoutineTool(['contact_lookup'], 'Contact lookup', {
        hint: 'Search saved contacts (people you have history with)',
      }),
      defineToolBundle(
        'Water & streamflow data',
        'USGS, EPA NPDES, SDWA — pick only what your routine needs',
        [
          ['environmental_streamflow', 'Streamflow (USGS)'],
          ['environmental_gauge_height', 'Gauge height'],
          ['environmental_find_gauges', 'Find nearby gauges'],
          ['environmental_npdes_search', 'NPDES discharge permit search'],
          ['environmental_npdes_compliance', 'NPDES violation history'],
          ['environmental_water_quality', 'Water quality samples (EPA)'],
          ['environmental_sdwa_violations', 'Drinking water violations'],
        ],
      ),
      defineToolBundle('Air quality & climate', 'EPA AirNow, NOAA climate stations, TRI', [
        ['environmental_air_quality', 'Air quality (now)'],
        ['environmental_air_forecast', 'Air quality forecast'],
        ['environmental_climate_stations', 'Climate stations (find)'],
        ['environmental_climate_history', 'Climate history (NOAA)'],
        ['environmental_tri_facilities', 'Toxic Release Inventory'],
      ]),
      defineToolBundle('Disasters & earthquakes', 'FEMA + USGS', [
        ['environmental_fema_disasters', 'FEMA disaster declarations'],
        ['environmental_earthquakes', 'Earthquakes (USGS)'],
      ]),
      defineToolBundle(
        'Construction & housing data',
        'BLS, Census permits, HUD rents/income limits',
        [
          ['construction_bls_latest', 'BLS latest values (PPI/wages)'],
          ['construction_bls_series', 'BLS series history'],
          ['construction_bls_catalog', 'BLS series catalog'],
          ['construction_permits', 'Building permits (Census)'],
          ['construction_fmr', 'Fair Market Rents (HUD)'],
          ['construction_income_limits', 'Income limits (HUD)'],
        ],
      ),
      defineToolBundle('Solar & EV infrastructure', 'NREL solar resource + EV charging stations', [
        ['construction_solar', 'Solar resource (NREL)'],
        ['construction_ev_stations', 'EV charging stations'],
      ]),
      defineToolBundle(
        'State contractor licensing',
        'OR CCB + WA L&I (full); CA CSLB + ID DOPL (manual-verify links)',
        [
          [
            'licensing_lookup_or',
            'Oregon CCB lookup',
            'Bond, insurance, RMI, county, expiration, risk flags',
          ],
          [
            'licensing_lookup_wa',
            'Washington L&I lookup',
            '12-char alphanumeric IDs; full bond/insurance join',
          ],
          [
            'licensing_search_or',
            'Oregon contractor search',
            'Find OR contractors by business name',
          ],
          [
            'licensing_search_wa',
            'Washington contractor search',
            'Find WA contractors by business name',
          ],
          [
            'licensing_county_or',
            'Oregon contractors by county',
            'List active CCB licenses in a county',
          ],
          [
            'licensing_coverage',
            'License-board coverage status',
            'Which states are wired vs. stubs',
          ],
        ],
      ),
      defineToolBundle(
        'AHRI HVAC certification',
        'Extract reference numbers + verification deep-links to AHRI Directory',
        [
          [
            'ahri_extract',
            'Extract AHRI references',
            'Pull AHRI Reference Numbers from submittal text',
          ],
          [
            'ahri_verify',
            'Verify single AHRI ref',
            'Generate verification deep-link for one number',
          ],
        ],
      ),
    ],
  },
  {
    key: 'legal',
    title: 'Legal & legislative research',
    rows: [
      defineToolBundle('Federal legislation', 'Congress.gov + GovInfo', [
        ['legal_federal_bills', 'Search federal bills'],
        ['legal_federal_bill_detail', 'Federal bill detail'],
        ['legal_gov_bill_text', 'Bill full text (GovInfo)'],
        ['legal_gov_public_law', 'Public laws lookup'],
      ]),
      defineToolBundle('State legislation', 'OpenStates v3 — all 50 states + DC + PR', [
        ['legal_state_bills', 'Search state bills'],
        ['legal_state_bill_detail', 'State bill detail'],
        ['legal_state_legislators', 'State legislators'],
      ]),
      defineToolBundle('Federal & state statutes', 'GovInfo + 14-state statute fetch', [
        ['legal_state_statute', 'State statute text'],
        ['legal_gov_search', 'GovInfo search (USCODE etc.)'],
        ['legal_gov_committee_reports', 'Committee reports'],
        ['legal_gov_hearings', 'Hearing transcripts'],
      ]),
      defineToolBundle('Case law', 'CourtListener — federal + state opinions, dockets, judges', [
        ['legal_case_search', 'Search opinions'],
        ['legal_case_detail', 'Opinion detail'],
        ['legal_case_docket_search', 'Docket search (PACER/RECAP)'],
        ['legal_case_judge_search', 'Judge profile + history'],
        ['legal_case_citation_lookup', 'Citation lookup'],
      ]),
      defineToolBundle(
        'Regulations & rulemaking',
        'Regulations.gov dockets, rules, public comments',
        [
          ['legal_regs_docket_search', 'Docket search'],
          ['legal_regs_docket_detail', 'Docket detail + comments'],
          ['legal_regs_document_search', 'Document search (rules/notices)'],
          ['legal_regs_comment_search', 'Public comment search'],
          ['legal_regs_comment_detail', 'Comment detail'],
        ],
      ),
      defineToolBundle('IP & USPTO', 'Trademarks (TSDR) + patents', [
        ['legal_ip_trademark_status', 'Trademark status (TSDR)'],
        ['legal_ip_trademark_search', 'Trademark search'],
        ['legal_ip_patent_search', 'Patent search'],
        ['legal_ip_patent_detail', 'Patent detail'],
      ]),
      defineToolBundle('Firearms law', 'eCFR Title 27 + ATF guide + filtered bills', [
        ['legal_firearms_federal_law', 'Federal firearms law (eCFR + ATF)'],
        ['legal_firearms_federal_bills', 'Federal firearms bills'],
        ['legal_firearms_state_bills', 'State firearms bills'],
        ['legal_firearms_summary', 'Combined federal+state landscape'],
        ['legal_firearms_atf_topic', 'ATF topic guide'],
      ]),
      defineToolBundle(
        'Congress.gov tracking',
        'Committee meetings, hearings, witnesses, markup reports, members — distinct from bill search above',
        [
          [
            'congress_calendar',
            'Congressional calendar',
            'Combined House+Senate upcoming meetings',
          ],
          ['congress_upcoming', 'Upcoming committee meetings', 'Single chamber, days_ahead window'],
          ['congress_recent', 'Recent committee meetings', 'What happened in the last N days'],
          ['congress_meeting', 'Single meeting detail', 'Witness list, related bills, documents'],
          ['congress_committees', 'Committee directory', 'Committees + subcommittees by chamber'],
          ['congress_reports', 'Committee reports', 'HRPT, SRPT, ERPT — markup outputs'],
          ['congress_member_search', 'Find members of Congress', 'By state and/or chamber'],
          [
            'congress_bill_detail',
            'Bill detail',
            'Sponsor, cosponsors, committee assignments, latest action',
          ],
          [
            'congress_bill_actions',
            'Bill action history',
            'Full chronological trail — markup, vote, floor',
          ],
          [
            'congress_related_bills',
            'Related & companion bills',
            'Cross-chamber + predecessor bills',
          ],
          [
            'congress_bills_by_policy',
            'Bills by policy area',
            'Labor, Energy, Health, Environmental Protection, etc.',
          ],
          [
            'congress_committee_membership',
            'Committee membership',
            'Full roster with chair + ranking member',
          ],
          [
            'congress_legislative_history',
            'Legislative history (P.L.)',
            'Compiled bill + committee reports for statutory interpretation',
          ],
          [
            'congress_hearing_transcript',
            'Hearing transcript URLs',
            'Published transcript PDFs by jacket number',
          ],
        ],
      ),
    ],
  },
  {
    key: 'corporate',
    title: 'Corporate & enforcement',
    rows: [
      defineToolBundle(
        'SEC filings (EDGAR)',
        '10-K, 10-Q, 8-K and other filings by company or CIK',
        [
          ['legal_company_search', 'Search by company/ticker'],
          ['legal_company_filings', 'Filings by CIK (10-K, 10-Q, 8-K)'],
        ],
      ),
      defineRoutineTool(['legal_awards'], 'Federal contracts & grants (USAspending)'),
      defineToolBundle('OSHA inspections & accidents', null, [
        ['legal_osha_inspections', 'OSHA inspections'],
        ['legal_osha_accidents', 'OSHA accidents/fatalities'],
      ]),
      defineRoutineTool(['legal_fda_recalls'], 'FDA recalls', {
        hint: 'Food, drugs, devices (openFDA)',
      }),
      defineRoutineTool(['legal_oregon_business'], 'Oregon business registry', {
        hint: 'Oregon Secretary of State',
      }),
      defineRoutineTool(['legal_wayback'], 'Wayback (URL history)', {
        hint: 'Internet Archive snapshot history',
      }),
    ],
  },
  {
    key: 'healthcare_directory',
    title: 'Healthcare directory & coding',
    rows: [
      defineToolBundle(
        'Provider directory & ICD-10 codes',
        'NPI Registry, CMS Provider Data, ICD-10-CM codes, HRSA Find a Health Center',
        [
          [
            'healthcare_npi_lookup',
            'NPI lookup (single provider)',
            'Look up a single provider by 10-digit NPI number',
          ],
          [
            'healthcare_npi_search',
            'NPI Registry search',
            'Search providers by name, taxonomy, or location',
          ],
          [
            'healthcare_cms_provider',
            'Medicare-enrolled providers',
            'CMS hospitals, physicians, hospices, nursing facilities',
          ],
          [
            'healthcare_icd10_search',
            'ICD-10-CM diagnostic codes',
            'Search ICD-10-CM by free-text term (NLM Clinical Tables)',
          ],
          [
            'healthcare_find_health_center',
            'Find a Health Center (HRSA)',
            'FQHCs and community health centers by state/city/ZIP',
          ],
        ],
      ),
    ],
  },
  {
    key: 'clinical_drugs',
    title: 'Clinical drug reference',
    rows: [
      defineToolBundle(
        'Drugs, labels, adverse events & recalls',
        'RxNorm normalization, DailyMed FDA labels, FAERS adverse events, FDA recalls',
        [
          [
            'clinical_drug_normalize',
            'Drug name normalization (RxNorm)',
            'Brand vs generic, NDC lookup, spelling variations',
          ],
          [
            'clinical_drug_label',
            'FDA-approved drug labels (DailyMed)',
            'Indications, dosage, contraindications, warnings',
          ],
          [
            'clinical_adverse_events',
            'FDA adverse events (FAERS)',
            'Reaction reports — note: unverified, not proof of causation',
          ],
          ['clinical_recalls', 'FDA drug recalls', 'Class I/II/III recalls by drug name'],
        ],
      ),
    ],
  },
  {
    key: 'pubhealth',
    title: 'Public health, regulatory & reference',
    rows: [
      defineToolBundle(
        'Population health (CDC + USDA)',
        'CDC mortality (WONDER), Youth Risk Behavior (YRBSS), USDA SNAP retailer locator',
        [
          [
            'pubhealth_cdc_mortality',
            'CDC mortality (WONDER)',
            'Aggregate death counts by state and ICD chapter',
          ],
          [
            'pubhealth_yrbss',
            'CDC Youth Risk Behavior (YRBSS)',
            'High-school student risk behavior survey data',
          ],
          [
            'pubhealth_snap_retailers',
            'USDA SNAP retailer locator',
            'SNAP-accepting stores by lat/lng or ZIP',
          ],
        ],
      ),
      defineToolBundle(
        'Regulatory (OSHA + DOE)',
        'OSHA standards via eCFR, DOE state energy code adoption',
        [
          [
            'pubhealth_osha_standard',
            'OSHA standards (29 CFR via eCFR)',
            'Search by topic or CFR section like 1910.1200',
          ],
          [
            'pubhealth_energy_codes',
            'DOE energy code adoption',
            'Residential + commercial code by US state',
          ],
        ],
      ),
      defineToolBundle(
        'Finance, security & specs',
        'Treasury yield curve, MITRE ATT&CK, IETF RFC lookup',
        [
          [
            'pubhealth_treasury_rates',
            'Treasury daily yield curve',
            '1-month through 30-year Treasury rates',
          ],
          [
            'pubhealth_mitre_attack',
            'MITRE ATT&CK techniques',
            'Cybersecurity adversary techniques by name or T-ID',
          ],
          [
            'pubhealth_rfc_lookup',
            'IETF RFC lookup',
            'Protocol specs by RFC number or topic search',
          ],
        ],
      ),
    ],
  },
  {
    key: 'playbooks',
    title: 'Playbooks (codified standards & practice knowledge)',
    rows: [
      defineRoutineTool(['playbook_search_any'], 'Search across ALL playbooks (any industry)', {
        hint: "Cross-industry semantic + keyword search. Use when the routine isn't tied to one industry.",
      }),
      defineRoutineTool(['playbook_list_all'], 'List available playbooks', {
        hint: 'Enumerate playbook coverage (industries + item counts) before searching.',
      }),
      defineToolBundle(
        'Contract & spec standards (8 playbooks)',
        '340+ items — codified contract clauses and specification standards',
        [
          [
            'playbook_construction_specs',
            'Construction specs (CSI MasterFormat)',
            '73 items — division-by-division specification standards',
          ],
          [
            'playbook_construction_subcontracts',
            'Construction subcontracts (AIA A401)',
            '37 items — pass-through, pay-when-paid, indemnity, insurance',
          ],
          [
            'playbook_software_contracts',
            'Software / SaaS contracts',
            '38 items — MSAs, EULAs, DPAs, BAAs',
          ],
          [
            'playbook_healthcare_contracts',
            'Healthcare provider agreements',
            '30 items — HIPAA, Stark, AKS',
          ],
          [
            'playbook_manufacturing_contracts',
            'Manufacturing & supply',
            '33 items — UCC, warranties, materials',
          ],
          [
            'playbook_marketing_contracts',
            'Marketing & agency agreements',
            '28 items — IP, payment, regulatory',
          ],
          [
            'playbook_general_contracts',
            'Professional services (MSA / NDA / SOW)',
            '29 items — general consulting/IT/engineering',
          ],
          [
            'playbook_real_estate_contracts',
            'Real estate',
            '35 items — purchase, lease, easement, commercial',
          ],
        ],
      ),
      defineToolBundle(
        'Helping professions & medical practice (5 playbooks)',
        'Social work, mental health, primary care behavioral, medication management, medical office',
        [
          [
            'playbook_social_work',
            'Social work practice',
            '40 items — intake, assessment, safety planning, mandated reporting',
          ],
          [
            'playbook_mental_health',
            'Mental health practice',
            '38 items — intake, suicide risk assessment, treatment planning, crisis response',
          ],
          [
            'playbook_primary_care_behavioral',
            'Primary care behavioral health',
            '28 items — integrated care, screening, brief interventions, warm handoff',
          ],
          [
            'playbook_medication_management',
            'Medication management',
            '30 items — polypharmacy, deprescribing, adherence, MTM',
          ],
          [
            'playbook_medical_office',
            'Medical office operations',
            '30 items — patient flow, billing, HIPAA, scheduling, coding',
          ],
        ],
      ),
      defineToolBundle(
        'Education (4 playbooks)',
        'School counseling, K-12 education, music education, higher education',
        [
          [
            'playbook_school_counseling',
            'School counseling',
            '32 items — ASCA model, ethical decision making, group counseling',
          ],
          [
            'playbook_k12_education',
            'K-12 education',
            '36 items — instructional design, IEP/504, FERPA, classroom management',
          ],
          [
            'playbook_music_education',
            'Music education',
            '30 items — curriculum standards, ensemble pedagogy, assessment, equity',
          ],
          [
            'playbook_higher_ed',
            'Higher education',
            '34 items — Title IX, FERPA, accessibility, accreditation, assessment',
          ],
        ],
      ),
      defineToolBundle(
        'Trades, safety & field operations (3 playbooks)',
        'Construction safety, field service, trade codes (NEC/IPC/IMC)',
        [
          [
            'playbook_construction_safety',
            'Construction safety',
            '36 items — OSHA standards, fall protection, hazcom, lockout/tagout, PPE',
          ],
          [
            'playbook_field_service',
            'Field service operations',
            '32 items — dispatch, safety, customer ops, equipment maintenance',
          ],
          [
            'playbook_trade_codes',
            'Trade codes (NEC/IPC/IMC)',
            '32 items — electrical, plumbing, HVAC code references and inspection prep',
          ],
        ],
      ),
      defineToolBundle(
        'Professional services (4 playbooks)',
        'Law firm, accounting/CPA, consulting/strategy, wealth management',
        [
          [
            'playbook_law_firm',
            'Law firm practice',
            '32 items — ABA Model Rules, conflicts, intake, billing, file management',
          ],
          [
            'playbook_accounting_office',
            'Accounting / CPA practice',
            '30 items — GAAP, AICPA standards, tax season ops, peer review prep',
          ],
          [
            'playbook_consulting_strategy',
            'Consulting / strategy',
            '28 items — engagement scoping, deliverables, client management, IP',
          ],
          [
            'playbook_wealth_management',
            'Wealth management',
            '28 items — fiduciary duty, KYC/AML, suitability, fee disclosure, Reg BI',
          ],
        ],
      ),
      defineToolBundle(
        'Tech & marketing (4 playbooks)',
        'IT support/MSP, cybersecurity, software development, marketing strategy',
        [
          [
            'playbook_it_support',
            'IT support / MSP',
            '28 items — ticketing, change mgmt, backup, patch mgmt, MFA, documentation',
          ],
          [
            'playbook_cybersecurity',
            'Cybersecurity practice',
            '32 items — NIST CSF, IR, vuln mgmt, identity, awareness training',
          ],
          [
            'playbook_software_dev',
            'Software development practice',
            '32 items — version control, code review, CI/CD, security, accessibility',
          ],
          [
            'playbook_marketing_strategy',
            'Marketing strategy practice',
            '32 items — brand strategy, attribution, segmentation, channel mix, measurement',
          ],
        ],
      ),
    ],
  },
  {
    key: 'email',
    title: 'My email, calendar & messages',
    rows: [
      defineRoutineTool(['read_my_email'], 'Read my email', { integration: 'email' }),
      defineRoutineTool(['calendar_list_events'], 'Read my calendar', { integration: 'calendar' }),
      defineRoutineTool(['read_slack_channels'], 'Read Slack channels', { integration: 'slack' }),
      defineRoutineTool(['thread_search'], 'Search past conversations', {
        hint: 'Find prior Quorvin conversation threads by topic',
      }),
    ],
  },
  {
    key: 'work',
    title: 'Work & projects',
    rows: [
      defineRoutineTool(
        ['jira_my_tickets', 'jira_search', 'jira_ticket_status', 'jira_late_tickets'],
        'Check Jira tickets',
        { integration: 'jira' },
      ),
      defineRoutineTool(['check_github_activity'], 'Check GitHub activity', {
        integration: 'github',
      }),
      defineRoutineTool(['project_list', 'project_search'], 'Check projects'),
      defineRoutineTool(['review_time_tracking'], 'Review time tracking', {
        integration: 'time_tracking',
      }),
      defineRoutineTool(['check_budgets'], 'Budgets & financials'),
    ],
  },
  {
    key: 'crm',
    title: 'CRM & customers',
    rows: [
      defineRoutineTool(['hubspot_lookup'], 'HubSpot CRM', {
        hint: 'Contacts, companies, deals, tickets',
        integration: 'hubspot',
      }),
      defineRoutineTool(['jobnimbus_lookup'], 'JobNimbus', { integration: 'jobnimbus' }),
      defineRoutineTool(['zoho_lookup'], 'Zoho CRM', { integration: 'zoho' }),
      defineRoutineTool(['contact_lookup'], 'Internal client profiles', {
        hint: "{persona}'s own company directory + history",
      }),
    ],
  },
  {
    key: 'files',
    title: 'Files & documents',
    rows: [
      defineRoutineTool(['search_onedrive'], 'OneDrive / SharePoint', { integration: 'onedrive' }),
      defineRoutineTool(['review_document'], 'Review a document', {
        hint: 'Runs a full Quorvin review on an uploaded file (spec, drawing, submittal) and returns its findings',
      }),
      defineRoutineTool(['create_export'], 'Create reports & exports', {
        hint: 'PDF, DOCX, or CSV output files',
      }),
      defineRoutineTool(['findings_recall'], 'Recall past document review findings', {
        hint: "Search across every contract/spec review you've done — by counterparty, severity, topic, or unresolved status",
      }),
    ],
  },
]
