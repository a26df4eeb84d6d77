/*
 * Requests saved market reports and business plans from the server, and renames reports. Both
 * loaders describe the response they expect with a reader, share the same error options, and
 * return the bare list instead of the object around it.
 */
import { anyId, id, list, optional, number, object, text } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { marketRequest, SAVED_RESEARCH_ERROR_OPTIONS, idempotentRequest } from '../client.ts'
import type { Company } from '../records.ts'

const readReport = object({
  id,
  title: text,
  business_type: text,
  zip: text,
  walkability_score: optional(number),
  created_at: text,
})

export async function loadSavedMarketReports(company_id: number | null) {
  const { reports } = await marketRequest('/api/mi/location-reports', {
    query: { company_id },
    read: object({ reports: list(readReport) }),
    ...SAVED_RESEARCH_ERROR_OPTIONS,
  })
  return reports
}

export const renameMarketReport = (reportId: number, title: string) =>
  idempotentRequest.update(
    path`/api/mi/location-reports/${reportId}/rename`,
    { title },
    { method: 'PATCH' },
  )

const readPlan = object({
  id: anyId,
  title: text,
  plan_type: text,
  company_name: text,
  thread_id: optional(id),
  created_at: text,
})

export async function loadPlans() {
  const { plans } = await marketRequest('/api/mi/plans', {
    read: object({ plans: list(readPlan) }),
    ...SAVED_RESEARCH_ERROR_OPTIONS,
  })
  return plans
}

/**
 * Without a company id, returns 'General Research'. An id that isn't in `companies`, for example
 * because they haven't been loaded yet, gives 'Company' instead of failing.
 */
export const getCompanyName = (companies: readonly Company[], companyId: number | null): string =>
  companyId
    ? (companies.find((company) => company.id === companyId)?.name ?? 'Company')
    : 'General Research'
