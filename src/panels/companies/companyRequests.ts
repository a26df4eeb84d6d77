import type { CompanyRef } from '../../kit/panels/index.ts'
import { createHttpClient } from '../../lib/http.ts'
import { id, object, toObjectOrEmpty, type Fields } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'
import { readCompanyDetail, type CompanyDetail } from './company.ts'

/** Sends all requests about companies. A response with status 200 can still be an error. */
export const requestCompanies = createHttpClient({
  errorMessageSources: ['error', 'message', 'firstFieldError'],
  fallbackMessage: 'Save failed',
  isSuccess: ({ success }) => success !== false,
})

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
    read: readCompanyDetail,
    signal,
  })
}

/**
 * Loads a company for changing its profile. The service only accepts whole profiles, so this
 * returns all stored fields, even those that the app doesn't use. The assigned users get the names
 * that the service expects for them when the profile is saved.
 */
export async function loadProfileForSaving(companyId: number): Promise<Fields> {
  const response = await requestCompanies(path`/api/companies/${companyId}`, LOAD_OPTIONS)
  const { company, assigned_user_ids: users, assigned_staff_ids: staff_users } = response
  return { ...toObjectOrEmpty(company), users, staff_users }
}
