import type { Page } from '../../../kit/data/index.ts'
import { id, list, optional, number, flag, object, text, type Read } from '../../../lib/read.ts'
import { requestCompanies } from '../companyRequests.ts'

const readSummary = object({
  id,
  company_name: text,
  status: text,
  is_internal: flag,
  type: text,
  industry: text,
  city: text,
  state: text,
  email: text,
})

export type CompanySummary = Read<typeof readSummary>

const readList = object({
  data: list(readSummary),
  meta: object({ total: optional(number), has_more: flag }),
  industries: optional(list(text)),
})

export interface CompanyFilters {
  search: string
  status: string
  industry: string
}

export interface CompanyPage extends Page {
  items: CompanySummary[]
  total: number
  /**
   * The industries by which the user can filter companies. Null if the response doesn't include
   * any.
   */
  industries: string[] | null
}

export const COMPANY_LIST_PAGE_SIZE = 25

export async function loadCompanyListPage(
  page: number,
  { search, status, industry }: CompanyFilters,
  signal?: AbortSignal,
): Promise<CompanyPage> {
  const { data, meta, industries } = await requestCompanies('/api/companies/list', {
    query: {
      page,
      per_page: COMPANY_LIST_PAGE_SIZE,
      search: search || null,
      status: status || null,
      industry: industry || null,
    },
    errorMessageSources: ['error'],
    fallbackMessage: 'Failed to load companies',
    read: readList,
    signal,
  })
  return { items: data, hasMore: meta.has_more, total: meta.total ?? data.length, industries }
}

/**
 * Returns the details that the list shows for a company, such as "Small Business · Roofing · Port
 * Alder, OR".
 */
export const formatCompanyDetails = ({ type, industry, city, state }: CompanySummary): string =>
  [type, industry, [city, state].filter(Boolean).join(', ')].filter(Boolean).join(' · ')
