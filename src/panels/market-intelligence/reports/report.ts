import type { Query } from '../../../lib/http.ts'
import {
  anyId,
  dictionary,
  toObjectOrEmpty,
  id,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { marketRequest, startResearch } from '../client.ts'

const readFigures = dictionary(number)

export const readCensus = object({
  zip: text,
  demographics: readFigures,
  income: readFigures,
  housing: readFigures,
  commute: readFigures,
  education: readFigures,
  age_groups: readFigures,
  ethnicity: readFigures,
  housing_stock: readFigures,
})
export type Census = Read<typeof readCensus>

/** Fields that both formats of a report have in common. */
const FINDINGS = {
  census: optional(readCensus),
  competitors: list(
    object({ name: text, google_rating: optional(number), google_reviews: number }),
  ),
  complementary_businesses: dictionary(object({ count: number })),
  spending_analysis: optional(
    object({
      spending_tier: text,
      monthly_disposable: optional(number),
      estimated_annual_spending: readFigures,
    }),
  ),
}

/** A report about a place, with its demographics, spending and competitors. */
export const readReport = object({
  ...FINDINGS,
  target: text,
  business_type: text,
  report_id: optional(id),
  competitor_count: number,
  map_url: text,
  summary: text,
  walkability_score: optional(object({ score: number, label: text, factors: list(text) })),
})
export type MarketReport = Read<typeof readReport>

/** The service returns saved reports in another format than new ones. */
const readSavedReport = object({
  ...FINDINGS,
  report: optional(
    object({
      id,
      company_id: optional(id),
      target_address: text,
      business_type: text,
      map_url: text,
      ai_report: text,
    }),
  ),
})

export async function loadMarketReport(report_id: number) {
  const { report, ...found } = await marketRequest(path`/api/mi/location-reports/${report_id}`, {
    read: readSavedReport,
  })
  if (!report) throw new Error('Saved report is unavailable.')
  const loadedReport: MarketReport = {
    ...found,
    target: report.target_address,
    business_type: report.business_type,
    report_id: report.id,
    map_url: report.map_url,
    summary: report.ai_report,
    competitor_count: found.competitors.length,
    walkability_score: null,
  }
  return { report: loadedReport, companyId: report.company_id }
}

export const PURPOSES = [
  { value: 'new_business', label: 'New Business at Location' },
  {
    value: 'buy_existing',
    label: 'Evaluate Existing Business to Buy',
    nameLabel: 'Business Name (the business you want to buy)',
    example: 'e.g. Brackwater Haulage',
  },
  {
    value: 'sell_mine',
    label: 'Evaluate My Business to Sell',
    nameLabel: 'Your Business Name',
    example: 'e.g. My Company Name',
  },
  {
    value: 'improve_mine',
    label: 'Evaluate My Business to Improve',
    nameLabel: 'Your Business Name',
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

export const isReportForm = (value: unknown): value is ReportForm =>
  Object.keys(NEW_REPORT).every((name) => typeof Object(value)[name] === 'string')

export const hasReportLocation = ({ address, zip }: ReportForm) =>
  Boolean(address.trim() || zip.trim())

/**
 * Response to a request for a report. It contains the report itself, or the id of the run that
 * creates it.
 */
const readAnalysis = object({ report: readReport, run_id: optional(anyId), message: text })
export type Analysis = Read<typeof readAnalysis>

export const requestAnalysis = (form: ReportForm, company_id: number | null): Promise<Analysis> =>
  startResearch('/api/mi/location-analysis', createMarketReportQuery(form, company_id), (answer) =>
    // The fields of the report are at the top level of the response.
    readAnalysis({ ...toObjectOrEmpty(answer), report: answer }),
  )

/**
 * Returns the query parameters of a request for a market report. Empty fields are null, so that
 * they are omitted.
 */
const createMarketReportQuery = (form: ReportForm, company_id: number | null): Query => ({
  address: form.address.trim() || null,
  zip: form.zip.trim() || null,
  business_type: form.businessType.trim() || null,
  evaluation_purpose: form.purpose === 'new_business' ? null : form.purpose,
  target_business_name: form.name.trim() || null,
  company_id,
  background: 1,
})
