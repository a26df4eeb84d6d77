import {
  anyId,
  readAnyValue,
  dictionary,
  flag,
  id,
  list,
  optional,
  number,
  object,
  partialObject,
  text,
  withSent,
  type Fields,
  type Read,
  toArrayOrEmpty,
  jsonText,
  parseJsonIfText,
} from '../../lib/read.ts'

/**
 * Types for data about businesses and places. The service collects this data from many providers,
 * so any field may be missing, and lists may be JSON strings. Read such lists with `parseJsonList`.
 */

/** A business from a search or a saved list. */
export const readBusiness = partialObject({
  /** Id of the business. Only set for businesses in a saved list. */
  id,
  result_key: text,
  google_place_id: text,
  apollo_org_id: text,
  facebook_page_id: text,
  name: text,
  address: text,
  city: text,
  state: text,
  zip: text,
  google_maps_url: text,
  phone: text,
  email: text,
  phone_source: text,
  email_source: text,
  all_phones: readAnyValue,
  all_emails: readAnyValue,
  team_members: readAnyValue,
  primary_contact_name: text,
  primary_contact_title: text,
  website: text,
  linkedin_company: text,
  facebook: text,
  instagram: text,
  yelp: text,
  twitter: text,
  youtube: text,
  source: text,
  enrichment_stage: text,
  confidence_score: number,
  google_rating: number,
  google_reviews: number,
  yelp_rating: number,
  yelp_reviews: number,
  business_status: text,
  business_hours: readAnyValue,
  business_description: text,
  services_offered: text,
  notes: text,
  year_founded: text,
  employee_count: text,
  service_area: text,
  pricing_tier: text,
  industry: text,
  facebook_followers: text,
  linkedin_employees: text,
  bbb_rating: text,
  bbb_accredited: flag,
  bbb_complaints: number,
  certifications: text,
  saved_contact_count: number,
  saved_lead_id: id,
})
export type Business = Read<typeof readBusiness> & {
  /**
   * Original data of a search result, which `readPage` adds. Saving the business sends it back
   * unchanged.
   */
  sent?: Fields
}

const readProviderMatch = withSent(
  partialObject({
    status: text,
    candidate: partialObject({
      name: text,
      title: text,
      organization: partialObject({ name: text }),
      city: text,
      state: text,
      email: text,
      phone_numbers: readAnyValue,
      linkedin_url: text,
      apollo_id: text,
    }),
    phone_pending: flag,
    error: text,
    checked_at: text,
  }),
)

/**
 * Profile that a data provider has found for a person. The user has to accept it before it's used.
 * The original data is then sent back unchanged.
 */
export type ProviderMatch = Read<typeof readProviderMatch>

/** A person who works at a business. */
export const readPerson = partialObject({
  name: text,
  title: text,
  name_aliases: readAnyValue,
  apollo_id: text,
  linkedin: text,
  linkedin_url: text,
  email: text,
  phone: text,
  telephone: text,
  direct_phone: text,
  mobile_phone: text,
  lookup_emails: readAnyValue,
  lookup_phones: readAnyValue,
  phone_numbers: readAnyValue,
  phones: readAnyValue,
  source: text,
  source_url: text,
  source_urls: readAnyValue,
  match_confidence: text,
  apollo_review: readProviderMatch,
  /** Whether the contact details of this person are still being looked up. */
  apollo_async_pending: flag,
  apollo_email_checked_at: text,
  apollo_phone_checked_at: text,
  apollo_phone_status: text,
  apollo_lookup_attention: text,
})
export type Person = Read<typeof readPerson>

/** A saved list of businesses. */
export const readSavedList = object({
  id,
  title: text,
  query_text: text,
  /** "competitive" for a list of competitors. With any other value, it's a list of leads. */
  search_mode: text,
  rows_found: number,
  results_enriched: number,
  enrichment_status: text,
  company_id: optional(id),
  created_at: text,
})
export type SavedList = Read<typeof readSavedList>

export const readOpenedList = object({ job: readSavedList, results: list(readBusiness) })
export type OpenedList = Read<typeof readOpenedList>

/** Progress of the research on the businesses of a list. */
export const readProgress = object({
  status: text,
  total: number,
  enriched: number,
  enrichment_note: text,
})
export type Progress = Read<typeof readProgress>

/**
 * A deep dive: detailed research on one business. It answers a question (`research_focus`) for one
 * of the user's companies.
 */
export const readDeepDive = object({
  id: anyId,
  result_id: number,
  job_id: number,
  company_id: optional(id),
  research_focus: text,
  name: text,
  city: text,
  state: text,
  website: text,
  google_rating: optional(number),
  google_ads_active: flag,
  indexed_pages: optional(number),
  top_keywords: jsonText(list(object({ keyword: text, position: optional(number) }))),
  ad_keywords: jsonText(list(object({ keyword: text }))),
  site_technologies: jsonText(list(text)),
  content_analysis: jsonText(
    partialObject({ article_sample_count: optional(number), blog_post_count: number }),
  ),
  media_mentions: jsonText(list(object({ url: text, title: text, source: text }))),
  social_activity: jsonText(dictionary(partialObject({ followers: number, rating: number }))),
  raw_report: text,
  serpapi_credits_used: number,
})
export type DeepDive = Read<typeof readDeepDive>

/**
 * Market research that the service runs in the background, such as a report or a contact lookup.
 */
export const readRun = object({
  id: anyId,
  kind: text,
  status: text,
  note: text,
  finished_at: text,
  /**
   * Id of the area comparison if `kind` is `residential_areas`. Otherwise, id of the saved list
   * that contains the researched businesses.
   */
  resource_id: optional(id),
  /** Id of the business that is being researched. */
  result_id: optional(id),
  /** `report_id` is the id of the finished report if `kind` is `market_report`. */
  result: object({ report_id: optional(id) }),
})
export type ResearchRun = Read<typeof readRun>

export const readPreferences = object({
  email_enabled: flag,
  push_enabled: flag,
  /** Whether contact lookups may also ask additional data providers, which charge separately. */
  waterfall_enabled: flag,
})
export type NotificationPreferences = Read<typeof readPreferences>

export const readCompany = object({ id, name: text, industry: text })
export type Company = Read<typeof readCompany>

/** Reads a list, or a JSON string that contains one. Returns an empty list for everything else. */
export const parseJsonList = (value: unknown): unknown[] => toArrayOrEmpty(parseJsonIfText(value))

export const isResearchFinished = ({ status }: Pick<Progress, 'status'>): boolean =>
  status === 'complete' || status === 'failed'
