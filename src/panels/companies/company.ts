import {
  flag,
  id,
  list,
  number,
  object,
  optional,
  parseJsonObjectOrNull,
  text,
  type Fields,
  type Read,
} from '../../lib/read.ts'
import { readPriceOrText } from './prices.ts'

/** Text fields of a company. All of them are optional. */
const textFields = {
  company_name: text,
  status: text,
  type: text,
  industry: text,
  size: text,
  annual_revenue: text,
  elevator_pitch: text,
  mission_statement: text,
  core_values: text,
  description: text,
  bio: text,
  tags: text,
  phone: text,
  email: text,
  website: text,
  address1: text,
  address2: text,
  city: text,
  state: text,
  zip: text,
  country: text,
  /** The company's opening hours, as a JSON string that `parseBusinessHours` parses. */
  business_hours: text,
  timezone: text,
  service_area: text,
  languages_spoken: text,
  certifications_licenses: text,
  accepted_payments: text,
  cancellation_policy: text,
  refund_policy: text,
  payment_terms: text,
  booking_requirements: text,
  facebook: text,
  twitter: text,
  linkedin: text,
  instagram: text,
  google_business: text,
  staff_notes: text,
  admin_notes: text,
  default_quoting_permission: text,
  /**
   * Settings of the "AI Agent" and "Policies & Legal" tabs. This field, `review_standards` and
   * `operating_jurisdictions` are JSON strings.
   */
  ai_agent_settings: text,
  review_standards: text,
  operating_jurisdictions: text,
}

export type CompanyTextField = keyof typeof textFields

const companyFields = {
  ...textFields,
  /** Whether this is the account's primary company. */
  is_internal: flag,
  founded: optional(number),
  employee_count: optional(number),
}

export const readCompany = object({ ...companyFields, id })

/** The company's own fields, without its services, products and so on. */
export type Company = Read<typeof readCompany>

/** Reads a boolean as 0 or 1, because the service expects this format. Null if it is missing. */
const readFlagAsBitOrNull = optional((value) => (flag(value) ? 1 : 0))

export const readService = object({
  /**
   * Id of the service. 0 for a new one that hasn't been saved yet. The same applies to products,
   * FAQs and contacts.
   */
  id,
  name: text,
  description: text,
  category: text,
  price_type: text,
  price_min: readPriceOrText,
  price_max: readPriceOrText,
  unit: text,
  is_active: readFlagAsBitOrNull,
})

export type CompanyService = Read<typeof readService>

export const readProduct = object({
  id,
  name: text,
  description: text,
  category: text,
  sku: text,
  price: readPriceOrText,
  price_range_min: readPriceOrText,
  price_range_max: readPriceOrText,
  unit: text,
  quoting_permission: text,
  status: text,
  /** How the product was added, for example `csv_import`. */
  source: text,
})

export type CompanyProduct = Read<typeof readProduct>

export const readProductStats = object({
  total: optional(number),
  active: optional(number),
  csv_imported: optional(number),
})

export type ProductStats = Read<typeof readProductStats>

const readFaq = object({
  id,
  question: text,
  answer: text,
  category: text,
  is_active: readFlagAsBitOrNull,
})

export type CompanyFaq = Read<typeof readFaq>

const readTeamContact = object({
  /** 0 for contacts that have no id yet. They get one when they are saved. */
  id: (value: unknown) => id(value) ?? 0,
  name: text,
  role: text,
  handles: text,
  phone: text,
  email: text,
  /** Id of the linked contact or user. */
  source_id: optional(id),
  source_type: text,
})

export type TeamContact = Read<typeof readTeamContact>

const readPerson = object({ id, name: text, email: text, role: text })

const detailFields = {
  /** The user's role in this company. */
  role: (value: unknown) => text(value) || 'admin',
  can_edit: (value: unknown) => flag(value ?? true),
  services: list(readService),
  products: list(readProduct),
  product_stats: readProductStats,
  product_count: number,
  active_product_count: optional(number),
  faqs: list(readFaq),
  team_contacts: list(readTeamContact),
  company_users: list(readPerson),
  projects: list(object({ id, project_name: text, type: text, jira_link: text })),
  assigned_user_ids: list(id),
  assigned_staff_ids: list(id),
  users_assignable: list(readPerson),
  staff_assignable: list(readPerson),
}

export const readCompanyDetail = object({ ...detailFields, company: readCompany })

/** A company with its services, products, contacts and everything else that belongs to it. */
export type CompanyDetail = Read<typeof readCompanyDetail>

/** Initial values for the editor of a new company. */
export const createBlankCompany = (isPrimary: boolean): CompanyDetail => ({
  // Reading an empty object returns the empty value of each field, such as '' or [].
  ...object(detailFields)({}),
  company: { ...object(companyFields)({}), id: 0, status: 'active', is_internal: isPrimary },
})

/** Parses a JSON field of a company. Returns an empty object if the text isn't a JSON object. */
export const parseJsonObjectOrEmpty = (json: string): Fields => parseJsonObjectOrNull(json) ?? {}

/** Makes a key readable: "csv_import" becomes "csv import". */
export const replaceUnderscoresWithSpaces = (key: string) => key.replaceAll('_', ' ')

export const capitalize = (text: string) => text.replace(/^./, (first) => first.toUpperCase())

export const COMPANY_STATUSES = [
  { value: 'active', label: 'Active', tone: 'success' },
  { value: 'prospect', label: 'Prospect', tone: 'info' },
  { value: 'inactive', label: 'Inactive', tone: 'neutral' },
  { value: 'archived', label: 'Archived', tone: 'error' },
] as const

export const getCompanyStatusOption = (status: string) =>
  COMPANY_STATUSES.find(({ value }) => value === status)
