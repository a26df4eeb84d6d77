import type { Query } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'
import { companyOf } from '../records.ts'
import { market, start } from '../requests.ts'

/** Who lives around a place, what they spend and who serves them already. Any part may be missing. */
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

interface SavedReport {
  report?: {
    id: number
    company_id?: number | null
    target_address?: string | null
    business_type?: string | null
    map_url?: string | null
    ai_report?: string | null
  } | null
  census?: Census | null
  competitors?: MarketReport['competitors']
  complementary_businesses?: MarketReport['complementary_businesses']
  spending_analysis?: MarketReport['spending_analysis']
}

export async function loadReport(id: number) {
  const answer = await market<SavedReport>(path`/api/mi/location-reports/${id}`)
  const { report, competitors, census, complementary_businesses, spending_analysis } = answer
  if (!report) throw new Error('Saved report is unavailable.')
  const nearby = Array.isArray(competitors) ? competitors : []
  const shown: MarketReport = {
    census: census ?? null,
    complementary_businesses: complementary_businesses ?? null,
    spending_analysis: spending_analysis ?? null,
    target: report.target_address ?? '',
    business_type: report.business_type ?? '',
    report_id: report.id,
    map_url: report.map_url ?? null,
    summary: report.ai_report ?? null,
    competitors: nearby,
    competitor_count: nearby.length,
  }
  return { report: shown, companyId: companyOf(report.company_id) }
}

export const PURPOSES = [
  { value: 'new_business', label: 'New Business at Location' },
  {
    value: 'buy_existing',
    label: 'Evaluate Existing Business to Buy',
    name: 'Business Name (the business you want to buy)',
    example: 'e.g. Brackwater Haulage',
  },
  {
    value: 'sell_mine',
    label: 'Evaluate My Business to Sell',
    name: 'Your Business Name',
    example: 'e.g. My Company Name',
  },
  {
    value: 'improve_mine',
    label: 'Evaluate My Business to Improve',
    name: 'Your Business Name',
    example: 'e.g. My Company Name',
  },
] as const

export interface ReportForm {
  purpose: (typeof PURPOSES)[number]['value']
  name: string
  address: string
  zip: string
  businessType: string
}

export const NEW_REPORT: ReportForm = {
  purpose: 'new_business',
  name: '',
  address: '',
  zip: '',
  businessType: '',
}

export const hasPlace = ({ address, zip }: ReportForm) => Boolean(address.trim() || zip.trim())

/** Either the report itself, or the run that will write it. */
export type Analysis = MarketReport & { run_id?: number | string; message?: string }

export const requestAnalysis = (form: ReportForm, company_id: number | null): Promise<Analysis> =>
  start<Analysis>('/api/mi/location-analysis', analysisQuery(form, company_id))

/** Only what says something. */
export const analysisQuery = (form: ReportForm, company_id: number | null): Query => ({
  address: form.address.trim() || null,
  zip: form.zip.trim() || null,
  business_type: form.businessType.trim() || null,
  evaluation_purpose: form.purpose === 'new_business' ? null : form.purpose,
  target_business_name: form.name.trim() || null,
  company_id,
  background: 1,
})
