/** Responses of the market research, in the format of the service. Any field can be missing. */

/**
 * A business from a search or a saved list. Fields that aren't listed here are stored and returned,
 * too.
 */
export interface Business {
  /** Id of the business in a saved list. Not set if the business isn't in a list. */
  id?: number | null
  result_key?: string | null
  google_place_id?: string | null
  apollo_org_id?: string | null
  facebook_page_id?: string | null
  name?: string | null
  address?: string | null
  city?: string | null
  state?: string | null
  zip?: string | null
  google_maps_url?: string | null
  phone?: string | null
  email?: string | null
  phone_source?: string | null
  email_source?: string | null
  all_phones?: unknown
  all_emails?: unknown
  team_members?: unknown
  primary_contact_name?: string | null
  primary_contact_title?: string | null
  website?: string | null
  linkedin_company?: string | null
  facebook?: string | null
  instagram?: string | null
  yelp?: string | null
  twitter?: string | null
  youtube?: string | null
  source?: string | null
  enrichment_stage?: string | null
  confidence_score?: number | string | null
  google_rating?: number | string | null
  google_reviews?: number | string | null
  yelp_rating?: number | string | null
  yelp_reviews?: number | string | null
  business_status?: string | null
  business_hours?: unknown
  business_description?: string | null
  services_offered?: string | null
  notes?: string | null
  year_founded?: number | string | null
  employee_count?: number | string | null
  service_area?: string | null
  pricing_tier?: string | null
  industry?: string | null
  facebook_followers?: number | string | null
  linkedin_employees?: number | string | null
  bbb_rating?: string | null
  bbb_accredited?: boolean | null
  bbb_complaints?: number | null
  certifications?: string | null
  saved_contact_count?: number | null
  saved_lead_id?: number | null
}

/** A person who works at a business. */
export interface Person {
  name?: string
  title?: string
  name_aliases?: unknown
  apollo_id?: string
  linkedin?: string
  linkedin_url?: string
  email?: string
  phone?: string
  telephone?: string
  direct_phone?: string
  mobile_phone?: string
  lookup_emails?: unknown
  lookup_phones?: unknown
  phone_numbers?: unknown
  phones?: unknown
  source?: string
  source_url?: string
  source_urls?: unknown
  match_confidence?: number | string
  apollo_review?: ProviderReview | null
  /** Whether a lookup of this person's contact details is still running. */
  apollo_async_pending?: boolean
  apollo_email_checked_at?: string
  apollo_phone_checked_at?: string
  apollo_phone_status?: string
  apollo_lookup_attention?: string
}

/**
 * Data that an external provider has found about a person. The user has to confirm that it is the
 * same person.
 */
export interface ProviderReview {
  status?: string
  candidate?: {
    name?: string
    title?: string
    organization?: { name?: string } | null
    city?: string
    state?: string
    email?: string
    phone_numbers?: unknown
    linkedin_url?: string
    apollo_id?: string
  } | null
  phone_pending?: boolean
  error?: string
  checked_at?: string
}

/** A saved list of businesses. */
export interface SavedList {
  id: number
  title: string
  query_text?: string | null
  /**
   * What kind of businesses the list contains: "competitive" for competitors, anything else for
   * leads.
   */
  search_mode?: string | null
  rows_found?: number | null
  results_enriched?: number | null
  enrichment_status?: string | null
  company_id?: number | null
  created_at?: string | null
}

/**
 * Detailed research on a business, for one of the user's companies. `research_focus` is the
 * question that it should answer.
 */
export interface DeepDive {
  id: number
  result_id: number
  job_id: number
  company_id?: number | null
  research_focus?: string | null
  name?: string | null
  city?: string | null
  state?: string | null
  website?: string | null
  google_rating?: number | string | null
  google_ads_active?: boolean | null
  indexed_pages?: number | null
  top_keywords?: unknown
  ad_keywords?: unknown
  site_technologies?: unknown
  content_analysis?: unknown
  media_mentions?: unknown
  social_activity?: unknown
  raw_report?: string | null
  serpapi_credits_used?: number | null
}

/** Market research that runs in the background. */
export interface ResearchRun {
  id: number | string
  kind: string
  status: string
  note?: string | null
  finished_at?: string | null
  /** Id of the list or the comparison of areas that is being researched. */
  resource_id?: number | string | null
  /** Id of the business that is being researched. */
  result_id?: number | string | null
  result?: { report_id?: number | string | null } | null
}

/** A business on the map. */
export interface Place {
  google_place_id: string
  name: string
  category?: string | null
  distance_miles?: number | null
  formatted_address?: string | null
  phone?: string | null
  website?: string | null
  google_maps_url?: string | null
  match_reason?: string | null
  lat?: number | null
  lng?: number | null
  attributions?: Attribution[] | null
}

export interface Attribution {
  provider?: string
  providerUri?: string
}

export interface Visit extends Place {
  place_id: string
  business_status?: string | null
  status: string
  note: string
}

/** A comparison of the ZIP code areas around the places that the user has chosen. */
export interface AreaResearch {
  id: number
  status: string
  note?: string | null
  input: {
    service: string
    locations: string[]
    radius_miles: number
    focus: 'older_homes' | 'households'
  }
  saved_zips?: string[]
  created_at?: string | null
  result?: Comparison | null
}

export interface Comparison {
  areas?: ZipArea[]
  locations?: unknown
  estimate_period?: string
  comparison_basis?: string
  warnings?: string[]
  limitations?: string
  source_url?: string
  boundary_source?: string
  retrieved_at?: string
}

type Figure = number | null | undefined

export interface ZipArea {
  zip: string
  households?: Figure
  older_housing_pct?: Figure
  older_housing_units?: Figure
  owner_occupied_pct?: Figure
  single_family_pct?: Figure
  place?: AreaPlace | null
  profile?: Profile | null
}

interface AreaPlace {
  label?: string
  description?: string
}

export interface Band {
  label: string
  percent?: Figure
}

/** Census data about the residents of an area. Fields that end in `_moe` are margins of error. */
export interface Profile {
  population?: Figure
  population_moe?: Figure
  median_age?: Figure
  median_age_moe?: Figure
  median_household_income?: Figure
  income_moe?: Figure
  age?: Band[]
  income?: Band[]
  occupation?: Band[]
  estimate_period?: string
  limits?: string
  retrieved_at?: string
  source_urls?: string[]
}

export interface AreaDetails {
  place?: AreaPlace | null
  profile?: Profile | null
  warnings?: string[]
  map?: Boundary | null
}

export interface Boundary {
  bounds: [west: number, south: number, east: number, north: number]
  rings: [longitude: number, latitude: number][][]
  source?: string
  limits?: string
}

/**
 * A report about a location: its residents, their spending, and the competition. Any field can be
 * missing.
 */
export interface MarketReport {
  target?: string | null
  business_type?: string | null
  report_id?: number | null
  census?: Census | null
  competitors?: { name?: string; google_rating?: number | null; google_reviews?: number | null }[]
  competitor_count?: number
  complementary_businesses?: Record<string, { count?: number } | null> | null
  spending_analysis?: {
    spending_tier?: string
    monthly_disposable?: number
    estimated_annual_spending?: Record<string, number>
  } | null
  map_url?: string | null
  summary?: string | null
  walkability_score?: { score?: number; label?: string; factors?: string[] } | null
}

type Figures = Record<string, number | null | undefined>

export interface Census {
  zip?: string
  demographics?: Figures | null
  income?: Figures | null
  housing?: Figures | null
  commute?: Figures | null
  education?: Figures | null
  age_groups?: Figures | null
  ethnicity?: Figures | null
  housing_stock?: Figures | null
}
