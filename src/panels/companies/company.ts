import { createClient } from '../../lib/http.ts'
import type { CompanyRef } from '../../kit/panels/index.ts'
import { BUSINESS_WEEKDAYS, type DayHours, type Weekday } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'

/** Numbers may come as the texts that somebody typed. */
type Price = number | string | null
type Flag = 0 | 1

type Text = string | null | undefined

/** A company's own fields. Any of them may be missing or empty. */
export interface Company {
  id: number
  company_name: Text
  status: Text
  /** 1 for the account's primary company. */
  is_internal?: Flag | boolean | null
  founded?: number | null
  employee_count?: number | null
  type?: Text
  industry?: Text
  size?: Text
  annual_revenue?: Text
  elevator_pitch?: Text
  mission_statement?: Text
  core_values?: Text
  description?: Text
  bio?: Text
  tags?: Text
  phone?: Text
  email?: Text
  website?: Text
  address1?: Text
  address2?: Text
  city?: Text
  state?: Text
  zip?: Text
  country?: Text
  /** JSON: see `readHours`. */
  business_hours?: Text
  timezone?: Text
  service_area?: Text
  languages_spoken?: Text
  certifications_licenses?: Text
  accepted_payments?: Text
  cancellation_policy?: Text
  refund_policy?: Text
  payment_terms?: Text
  booking_requirements?: Text
  facebook?: Text
  twitter?: Text
  linkedin?: Text
  instagram?: Text
  google_business?: Text
  staff_notes?: Text
  admin_notes?: Text
  default_quoting_permission?: Text
  /** JSON, each with the settings of its tab. */
  ai_agent_settings?: Text
  review_standards?: Text
  operating_jurisdictions?: Text
}

export interface CompanyService {
  /** 0 for one that isn't saved yet; so with all that belongs to a company. */
  id: number
  name: string
  description: string
  category: string
  price_type: string
  price_min: Price
  price_max: Price
  unit: string
  is_active: Flag
}

export interface CompanyProduct {
  id: number
  name: string
  description: string
  category: string
  sku: string
  price: Price
  price_range_min: Price
  price_range_max: Price
  unit: string
  quoting_permission: string
  status: string
  /** How it came into the price book. */
  source: string
}

export interface ProductStats {
  total: number
  active: number
  csv_imported: number
}

export interface CompanyFaq {
  id: number
  question: string
  answer: string
  category: string
  is_active: Flag
}

export interface TeamContact {
  id: number
  name: string
  role: string
  handles: string
  phone: string
  email: string
  /** The person whom it is linked to. */
  source_id?: number | null
  source_type?: Text
}

export interface CompanyProject {
  id: number
  project_name: string
  type?: Text
  jira_link?: Text
}

interface Person {
  id: number
  name: string
  email?: Text
  role?: Text
}

/** A company with all that belongs to it. */
export interface CompanyDetail {
  company: Company
  /** What the user is to this company. */
  role: string
  can_edit: boolean
  services: CompanyService[]
  products: CompanyProduct[]
  product_stats: ProductStats
  product_count: number
  active_product_count: number
  faqs: CompanyFaq[]
  team_contacts: TeamContact[]
  company_users: Person[]
  projects: CompanyProject[]
  assigned_user_ids: number[]
  assigned_staff_ids: number[]
  users_assignable: Person[]
  staff_assignable: Person[]
}

/** The client of all that belongs to companies. A refusal may come with a good status. */
export const askCompanies = createClient({
  errors: ['error', 'message', 'fields'],
  fallback: 'Save failed',
  accept: ({ success }) => success !== false,
})

/** Why a user has no company of their own. */
export type NoCompany = 'no_company_assigned' | 'no_internal_company'

export function noCompanyIn(failure: unknown): NoCompany | null {
  const code = failure instanceof Error ? failure.message : ''
  return code === 'no_company_assigned' || code === 'no_internal_company' ? code : null
}

/** The id of a company; "my" is the user's own. */
export async function findCompany(ref: CompanyRef, signal?: AbortSignal): Promise<number> {
  if (ref !== 'my') return ref
  const { company_id } = await askCompanies<{ company_id: number }>('/api/my-company', {
    errors: ['error'],
    fallback: 'Failed to resolve company',
    signal,
  })
  return company_id
}

export async function loadCompany(ref: CompanyRef, signal?: AbortSignal): Promise<CompanyDetail> {
  const id = await findCompany(ref, signal)
  const answer = await askCompanies<Partial<CompanyDetail>>(path`/api/companies/${id}`, {
    errors: ['error'],
    fallback: 'Failed to load company',
    accept: ({ company }) => company,
    signal,
  })
  return { ...NO_DETAIL, ...answer }
}

const NO_DETAIL: CompanyDetail = {
  company: { id: 0, company_name: '', status: 'active', is_internal: 0 },
  role: 'admin',
  can_edit: true,
  services: [],
  products: [],
  product_stats: { total: 0, active: 0, csv_imported: 0 },
  product_count: 0,
  active_product_count: 0,
  faqs: [],
  team_contacts: [],
  company_users: [],
  projects: [],
  assigned_user_ids: [],
  assigned_staff_ids: [],
  users_assignable: [],
  staff_assignable: [],
}

/** What the editor starts from for a new company. */
export const newCompany = (isPrimary: boolean): CompanyDetail => ({
  ...NO_DETAIL,
  company: { ...NO_DETAIL.company, is_internal: isPrimary ? 1 : 0 },
})

/** Reads one of the JSON texts of a record; what is no object counts as empty. */
export function readSettings(text: Text): Record<string, unknown> {
  const value = readJson(text)
  return typeof value === 'object' && value !== null && !Array.isArray(value)
    ? (value as Record<string, unknown>)
    : {}
}

export function readCodes(text: Text): string[] {
  const value = readJson(text)
  return Array.isArray(value) ? value.filter((code) => typeof code === 'string') : []
}

function readJson(text: Text): unknown {
  try {
    return JSON.parse(text || 'null')
  } catch {
    return null
  }
}

export type WeekOfHours = Record<Weekday, DayHours>

/** The days that are stored, as far as they say something. */
export function readHours(text: Text): Partial<WeekOfHours> {
  const stored = readSettings(text)
  const days = BUSINESS_WEEKDAYS.flatMap(({ key }) => {
    const day = stored[key]
    if (typeof day !== 'object' || day === null) return []
    const { open, close, closed } = day as { [Name in keyof DayHours]?: unknown }
    const hours = { open: timeOr(open, '09:00'), close: timeOr(close, '17:00') }
    return [[key, { ...hours, closed: Boolean(closed) }]]
  })
  return Object.fromEntries(days) as Partial<WeekOfHours>
}

const timeOr = (time: unknown, usual: string) => (typeof time === 'string' && time ? time : usual)

/** Every day of the week, as forms show and save them. */
export function wholeWeek(days: Partial<WeekOfHours>): WeekOfHours {
  const whole = BUSINESS_WEEKDAYS.map(({ key }) => [
    key,
    days[key] ?? { open: '09:00', close: '17:00', closed: false },
  ])
  return Object.fromEntries(whole) as WeekOfHours
}

/** "13:05" is "1:05 PM". What is no time stays as it is written. */
export function formatTime12h(time: string): string {
  const [hours, minutes] = time.split(':').map((part) => (part.trim() ? Number(part) : Number.NaN))
  if (!isNumber(hours) || !isNumber(minutes)) return time
  const half = hours >= 12 ? 'PM' : 'AM'
  return `${hours % 12 || 12}:${String(minutes).padStart(2, '0')} ${half}`
}

const isNumber = (value: number | undefined): value is number =>
  value !== undefined && !Number.isNaN(value)

export const COMPANY_STATUSES = [
  { value: 'active', label: 'Active', tone: 'success' },
  { value: 'prospect', label: 'Prospect', tone: 'info' },
  { value: 'inactive', label: 'Inactive', tone: 'neutral' },
  { value: 'archived', label: 'Archived', tone: 'error' },
] as const

export const statusOf = (status: Text) => COMPANY_STATUSES.find(({ value }) => value === status)
