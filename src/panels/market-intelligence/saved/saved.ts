import { formatDate, parseServiceTime } from '../../../lib/time.ts'
import { isSameId, type Company } from '../records.ts'
import { market, SAVED_FAILED } from '../requests.ts'

export interface SavedReport {
  id: number
  title: string
  business_type?: string | null
  zip?: string | null
  walkability_score?: number | null
  created_at?: string | null
}

export interface BusinessPlan {
  id: number
  title: string
  plan_type?: string | null
  company_name?: string | null
  thread_id?: number | null
  created_at?: string | null
}

export const loadReports = async (company_id: number | null): Promise<SavedReport[]> => {
  const address = '/api/mi/location-reports'
  return (
    (await market<{ reports?: SavedReport[] }>(address, { query: { company_id }, ...SAVED_FAILED }))
      .reports ?? []
  )
}

export const loadPlans = async (): Promise<BusinessPlan[]> =>
  (await market<{ plans?: BusinessPlan[] }>('/api/mi/plans', SAVED_FAILED)).plans ?? []

/** "Dec 12, 2026" */
export function dayOf(time: string | null | undefined): string {
  const date = parseServiceTime(time)
  return date ? formatDate(date, { month: 'short', day: 'numeric', year: 'numeric' }) : ''
}

export const companyName = (companies: readonly Company[], id: number | null | undefined): string =>
  id
    ? (companies.find((company) => isSameId(company.id, id))?.name ?? 'Company')
    : 'General Research'
