/**
 * Holds suggestions for a company profile and turns an industry's name into the key that finds
 * them. The table's keys are lowercase words joined by underscores, the same form that
 * toIndustryKey produces, so "Real Estate" leads to real_estate. A lookup with an unlisted key
 * gives undefined at run time, so code that reads the table has to handle that case. Optional
 * properties are left out of an entry rather than set to an empty value.
 */
interface Trade {
  /**
   * The general entry has none, so code that shows specialties has to cope with undefined.
   */
  specialties?: readonly string[]
  /**
   * Required, and four per entry at present.
   */
  services: readonly string[]
  tools: readonly string[]
  /**
   * A notice about rules of the profession. Technology, marketing, retail, nonprofit and general
   * have none.
   */
  regulatory?: string
  /**
   * A hint with sample content, phrased as "For example: …" in each entry.
   */
  placeholder: string
}

/** Suggested specialties, services and tools for the company profile, by industry. */
export const TRADES: Readonly<Record<string, Trade>> = {
  technology: {
    specialties: ['Software as a service', 'Managed IT', 'Web development'],
    services: ['Product planning', 'Cloud hosting', 'Technical writing', 'Customer onboarding'],
    tools: ['Jira', 'GitHub', 'Slack'],
    placeholder: 'For example: which platforms you support and which you don’t.',
  },
  healthcare: {
    specialties: ['Dental practice', 'Family medicine', 'Physical therapy'],
    services: [
      'Appointment planning',
      'Patient letters',
      'Insurance questions',
      'Recall reminders',
    ],
    tools: ['Open Dental', 'Microsoft 365'],
    regulatory: 'HIPAA applies. Never include patient details in messages to third parties.',
    placeholder: 'For example: how to address patients and who can see results.',
  },
  legal: {
    specialties: ['Family law', 'Real estate law', 'Employment law'],
    services: ['Client intake', 'Drafting letters', 'Deadlines and filings', 'Legal research'],
    tools: ['Clio', 'Microsoft 365'],
    regulatory: 'Attorney-client privilege applies. Nothing here is legal advice to third parties.',
    placeholder: 'For example: the courts you appear before and your house style.',
  },
  real_estate: {
    specialties: ['Residential sales', 'Property management'],
    services: ['Listings', 'Open houses', 'Tenant questions', 'Market comparisons'],
    tools: ['HubSpot', 'Google Drive'],
    regulatory: 'Fair housing rules apply to every listing and reply.',
    placeholder: 'For example: the neighborhoods you know best.',
  },
  construction: {
    specialties: ['Roofing', 'General contracting', 'Plumbing and electrical'],
    services: ['Roof inspections', 'Material estimates', 'Job scheduling', 'Insurance claims'],
    tools: ['JobNimbus', 'Procore', 'QuickBooks'],
    regulatory:
      'OSHA fall protection applies above six feet. Permits are pulled before work begins.',
    placeholder: 'For example: the materials you recommend and the ones you won’t install.',
  },
  finance: {
    specialties: ['Bookkeeping', 'Tax preparation'],
    services: ['Month-end close', 'Tax deadlines', 'Cash flow', 'Client reports'],
    tools: ['QuickBooks', 'Excel'],
    regulatory: 'Client financial data is confidential and kept for seven years.',
    placeholder: 'For example: your fiscal year and how you number accounts.',
  },
  education: {
    specialties: ['Tutoring', 'Corporate training'],
    services: ['Course plans', 'Worksheets', 'Parent letters', 'Feedback on essays'],
    tools: ['Google Classroom', 'Zoom'],
    regulatory: 'FERPA applies to all student information.',
    placeholder: 'For example: the grades you teach and your grading scale.',
  },
  marketing: {
    specialties: ['Branding', 'Paid advertising'],
    services: ['Campaign briefs', 'Copywriting', 'Search ranking', 'Social posts'],
    tools: ['HubSpot', 'Canva', 'Asana'],
    placeholder: 'For example: words you never use and clients who compete with each other.',
  },
  retail: {
    specialties: ['Online shop', 'Local store'],
    services: ['Product texts', 'Returns', 'Stock planning', 'Seasonal offers'],
    tools: ['Shopify', 'Square'],
    placeholder: 'For example: your return policy and your bestsellers.',
  },
  nonprofit: {
    specialties: ['Community work', 'Animal welfare'],
    services: ['Grant writing', 'Volunteer planning', 'Donor letters', 'Event planning'],
    tools: ['Google Workspace', 'Mailchimp'],
    placeholder: 'For example: your mission in one sentence.',
  },
  general: {
    services: ['Office organization', 'Customer service', 'Writing', 'Planning'],
    tools: ['Microsoft 365', 'Google Workspace'],
    placeholder: 'For example: what a new team member would need to know.',
  },
}

/**
 * Each run of characters other than ASCII letters, digits and underscores becomes one underscore,
 * so "Food & Drink" gives food_drink. Existing keys pass through unchanged. A hyphen also becomes
 * an underscore: "Non-profit" gives non_profit, which differs from the key nonprofit. Punctuation
 * at the end leaves an underscore too. A new key in the table must be spelled the way this
 * function would write it.
 */
export const toIndustryKey = (name: string) => name.toLowerCase().replaceAll(/\W+/g, '_')
