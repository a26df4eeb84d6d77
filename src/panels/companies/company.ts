import type { CompanyRef } from '../../kit/panels/index.ts'
import { createHttpClient, isConflictError } from '../../lib/http.ts'
import { formatMoney, type Amount } from '../../lib/money.ts'
import {
  toObjectOrEmpty,
  flag,
  id,
  list,
  toArrayOrEmpty,
  optional,
  number,
  parseJsonObjectOrNull,
  object,
  text,
  type Fields,
  type Read,
  parseJsonIfText,
} from '../../lib/read.ts'
import { BUSINESS_WEEKDAYS, type DayHours, type Weekday } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'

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

/** Reads a price, which can be free text such as "from 95" and must then be sent back unchanged. */
const readPriceOrText = (value: unknown): number | string | null =>
  typeof value === 'number' || (typeof value === 'string' && value.trim()) ? value : null

/** Returns the price as a number, or null if it's missing or free text. */
export function parseAmount(value: Amount): number | null {
  const isGiven = value !== null && value !== undefined && value !== ''
  return isGiven && Number.isFinite(Number(value)) ? Number(value) : null
}

/**
 * Formats a price, such as "$12.50". Free text that was entered instead of a number is returned
 * unchanged.
 */
export function formatPrice(price: Amount): string | null {
  if (parseAmount(price) !== null) return formatMoney(price)
  return typeof price === 'string' ? price : null
}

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

const readDetail = object({ ...detailFields, company: readCompany })

/** A company with its services, products, contacts and everything else that belongs to it. */
export type CompanyDetail = Read<typeof readDetail>

/** Sends all requests about companies. A response with status 200 can still be an error. */
export const requestCompanies = createHttpClient({
  errorMessageSources: ['error', 'message', 'firstFieldError'],
  fallbackMessage: 'Save failed',
  isSuccess: ({ success }) => success !== false,
})

/**
 * Saves a company's data. If the response to an earlier save was lost, saving again conflicts with
 * the version that the user has already saved. In that case, returns this version instead of
 * failing.
 */
export async function saveIgnoringOwnConflict<Saved>({
  save,
  loadLatest,
  isOwnVersion,
}: {
  save: () => Promise<Saved>
  loadLatest: () => Promise<Saved>
  /** Returns whether the latest version is the one that the user wants to save. */
  isOwnVersion: (latest: Saved) => boolean
}): Promise<Saved> {
  try {
    return await save()
  } catch (failure) {
    if (!isConflictError(failure)) throw failure
    const latest = await loadLatest().catch(() => null)
    if (latest && isOwnVersion(latest)) return latest
    throw failure
  }
}

/** Error codes of `/api/my-company` if the user has no company of their own. */
export type NoCompanyReason = 'no_company_assigned' | 'no_internal_company'

export function getNoCompanyReason(failure: unknown): NoCompanyReason | null {
  const code = failure instanceof Error ? failure.message : ''
  return code === 'no_company_assigned' || code === 'no_internal_company' ? code : null
}

/** Returns the ID of a company. The reference "my" stands for the user's own company. */
export async function resolveCompanyId(ref: CompanyRef, signal?: AbortSignal): Promise<number> {
  if (ref !== 'my') return ref
  const { company_id } = await requestCompanies('/api/my-company', {
    errorMessageSources: ['error'],
    fallbackMessage: 'Failed to resolve company',
    read: object({ company_id: id }),
    signal,
  })
  return company_id
}

const LOAD_OPTIONS = {
  errorMessageSources: ['error'],
  fallbackMessage: 'Failed to load company',
  isSuccess: ({ company }: Fields) => company,
} as const

export async function loadCompany(ref: CompanyRef, signal?: AbortSignal): Promise<CompanyDetail> {
  const companyId = await resolveCompanyId(ref, signal)
  return requestCompanies(path`/api/companies/${companyId}`, {
    ...LOAD_OPTIONS,
    read: readDetail,
    signal,
  })
}

/**
 * Loads a company's record exactly as stored, for requests that must send back all of its fields.
 */
export async function loadCompanyWithAssignedUsers(companyId: number): Promise<Fields> {
  const answer = await requestCompanies(path`/api/companies/${companyId}`, LOAD_OPTIONS)
  const { company, assigned_user_ids: users, assigned_staff_ids: staff_users } = answer
  return { ...toObjectOrEmpty(company), users, staff_users }
}

/** Initial values for the editor of a new company. */
export const createBlankCompany = (isPrimary: boolean): CompanyDetail => ({
  ...object(detailFields)({}),
  company: { ...object(companyFields)({}), id: 0, status: 'active', is_internal: isPrimary },
})

/** Parses a JSON field of a company. Returns an empty object if the text isn't a JSON object. */
export const parseJsonObjectOrEmpty = (json: string): Fields => parseJsonObjectOrNull(json) ?? {}

export const parseStringList = (json: string): string[] =>
  toArrayOrEmpty(parseJsonIfText(json)).filter((code) => typeof code === 'string')

/** Makes a key readable: "csv_import" becomes "csv import". */
export const replaceUnderscoresWithSpaces = (key: string) => key.replaceAll('_', ' ')

export type WeekOfHours = Record<Weekday, DayHours>

/**
 * Parses a company's stored opening hours. Days that aren't stored are left out, and missing times
 * are replaced with defaults.
 */
export function parseBusinessHours(json: string): Partial<WeekOfHours> {
  const stored = parseJsonObjectOrEmpty(json)
  const days = BUSINESS_WEEKDAYS.flatMap(({ key }) => {
    const day = stored[key]
    if (typeof day !== 'object' || day === null) return []
    const { open, close, closed } = day as { [Name in keyof DayHours]?: unknown }
    const hours = { open: getTimeOrDefault(open, '09:00'), close: getTimeOrDefault(close, '17:00') }
    return [[key, { ...hours, closed: Boolean(closed) }]]
  })
  return Object.fromEntries(days) as Partial<WeekOfHours>
}

const getTimeOrDefault = (time: unknown, fallback: string) =>
  typeof time === 'string' && time ? time : fallback

/** Adds default opening hours for missing days, because forms show and save all seven. */
export function fillMissingBusinessHours(days: Partial<WeekOfHours>): WeekOfHours {
  const whole = BUSINESS_WEEKDAYS.map(({ key }) => [
    key,
    days[key] ?? { open: '09:00', close: '17:00', closed: false },
  ])
  return Object.fromEntries(whole) as WeekOfHours
}

export const COMPANY_STATUSES = [
  { value: 'active', label: 'Active', tone: 'success' },
  { value: 'prospect', label: 'Prospect', tone: 'info' },
  { value: 'inactive', label: 'Inactive', tone: 'neutral' },
  { value: 'archived', label: 'Archived', tone: 'error' },
] as const

export const getCompanyStatusOption = (status: string) =>
  COMPANY_STATUSES.find(({ value }) => value === status)
