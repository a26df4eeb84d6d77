import type { Page } from '../../../kit/data/index.ts'
import { askCompanies, type Company } from '../company.ts'

export type CompanySummary = Pick<
  Company,
  | 'id'
  | 'company_name'
  | 'status'
  | 'is_internal'
  | 'type'
  | 'industry'
  | 'city'
  | 'state'
  | 'email'
>

export interface CompanyFilters {
  search: string
  status: string
  industry: string
}

export interface CompanyPage extends Page {
  items: CompanySummary[]
  total: number
  /** What the list can be narrowed to; missing where the answer names none. */
  industries?: string[] | undefined
}

export const COMPANY_LIST_PAGE_SIZE = 25

interface CompanyListReply {
  data?: CompanySummary[]
  meta?: { total?: number; has_more?: boolean }
  industries?: string[]
}

export async function loadCompanies(
  page: number,
  { search, status, industry }: CompanyFilters,
  signal?: AbortSignal,
): Promise<CompanyPage> {
  const { data, meta, industries } = await askCompanies<CompanyListReply>('/api/companies/list', {
    query: {
      page,
      per_page: COMPANY_LIST_PAGE_SIZE,
      search: search || null,
      status: status || null,
      industry: industry || null,
    },
    errors: ['error'],
    fallback: 'Failed to load companies',
    signal,
  })
  return {
    items: data ?? [],
    hasMore: meta?.has_more ?? false,
    total: meta?.total ?? data?.length ?? 0,
    industries,
  }
}

/** "Small Business · Roofing · Port Alder, OR" */
export const describeCompany = ({ type, industry, city, state }: CompanySummary): string =>
  [type, industry, [city, state].filter(Boolean).join(', ')].filter(Boolean).join(' · ')
