/*
 * Defines the options of the selects in the search forms. Labels are only displayed, but values
 * have a meaning elsewhere: the type of search decides which form is rendered, the directory
 * values become filters, and the partner values become part of a search text. Changing a value
 * therefore also means changing the code that compares or sends it.
 */
import type { SearchType } from '../state.ts'

export const SEARCH_TYPES: readonly {
  /**
   * Stored as `searchType`. `BusinessSearch` compares it to choose the form, and opening a saved
   * list keeps 'b2b' but changes other types to 'local'.
   */
  value: SearchType
  label: string
  title: string
  note: string
  /**
   * If true, the type is offered in the tab "Find Leads" but not in "Competitors". Omitting it
   * means that both tabs offer the type.
   */
  isOnlyForLeads?: boolean
}[] = [
  {
    value: 'nearby',
    label: 'Find nearby businesses',
    title: 'Find businesses within a radius',
    note: 'Choose a starting location, distance and business types. Use this when the search boundary matters.',
  },
  {
    value: 'local',
    label: 'Local Business Search',
    title: 'Look up local businesses',
    note: 'Enter a name or describe the businesses and the place, such as “concierge doctors in Beverly Hills.”',
  },
  {
    value: 'b2b',
    label: 'Company Search',
    title: 'Search the company directory',
    note: 'Look up a company by name or find prospects by location, headcount, revenue or technology.',
  },
  {
    value: 'residential',
    label: 'Find residential areas',
    title: 'Find areas worth exploring',
    note: 'Compare local housing, save promising areas, and plan your next outreach.',
    isOnlyForLeads: true,
  },
  {
    value: 'referral',
    label: 'Find referral partners',
    title: 'Find your next referral partner',
    note: 'Find businesses that could connect you with residential customers.',
    isOnlyForLeads: true,
  },
]

/**
 * Ranges given as plain strings need no separate label. The larger ones have one to show a
 * thousands separator, which the value must not contain: '501-1000' is displayed as "501-1,000".
 */
export const SIZES = [
  { value: '', label: 'Any size' },
  '1-10',
  '11-50',
  '51-200',
  '201-500',
  { value: '501-1000', label: '501-1,000' },
  { value: '1001-5000', label: '1,001-5,000' },
  { value: '5001-10000', label: '5,001+' },
] as const

/**
 * The value is stored as the `revenue` filter, and the label is its readable form, such as "Under
 * $1M" for '0-1M'.
 */
export const REVENUES = [
  { value: '', label: 'Any revenue' },
  { value: '0-1M', label: 'Under $1M' },
  { value: '1M-10M', label: '$1M-$10M' },
  { value: '10M-50M', label: '$10M-$50M' },
  { value: '50M-100M', label: '$50M-$100M' },
  { value: '100M-500M', label: '$100M-$500M' },
  { value: '500M+', label: '$500M+' },
] as const

/**
 * Types of businesses that could refer customers to the user. The selected value is inserted into
 * the search text.
 */
export const PARTNERS = [
  {
    label: 'Home services',
    options: [
      { value: 'general contractors', label: 'General contractors' },
      { value: 'property management companies', label: 'Property managers' },
      { value: 'remodeling contractors', label: 'Remodeling contractors' },
      { value: 'real estate agencies', label: 'Real estate agencies' },
      { value: 'home inspectors', label: 'Home inspectors' },
    ],
  },
  {
    label: 'Community relationships',
    options: [
      { value: 'local employers', label: 'Local employers' },
      { value: 'dental practices', label: 'Dental practices' },
      { value: 'medical practices', label: 'Medical practices' },
      { value: 'community organizations', label: 'Community organizations' },
    ],
  },
  { value: 'custom', label: 'Another business type…' },
] as const
