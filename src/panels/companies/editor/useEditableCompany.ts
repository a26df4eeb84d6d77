import { useId } from 'react'
import { useLoad, useLoadRecord, type Loaded } from '../../../kit/data/index.ts'
import type { CompanyRef } from '../../../kit/panels/index.ts'
import { createBlankCompany, type CompanyDetail } from '../company.ts'
import { getNoCompanyReason, loadCompany } from '../companyRequests.ts'
import { getVisibleCompanyTabs } from './tabs.ts'

/** Loads the company for editing, or returns an empty one if it's new. */
export function useEditableCompany(
  companyId: CompanyRef | 'new',
  isOwn: boolean,
): Loaded<CompanyDetail> {
  const isNew = companyId === 'new'
  // Hooks can't be called conditionally, so one of these two is always disabled.
  const newCompany = useNewCompany(isOwn, { enabled: isNew })
  const storedCompany = useLoadRecord(
    ['company', companyId],
    (signal) => loadEditableCompany(companyId as CompanyRef, signal),
    { enabled: !isNew, reloadOn: isNew ? undefined : ['companies'] },
  )
  return isNew ? newCompany : storedCompany
}

/**
 * Returns an empty company in the same form as a loaded one, so that the editor can treat both alike.
 * Doesn't send any requests.
 */
function useNewCompany(isOwn: boolean, { enabled }: { enabled: boolean }): Loaded<CompanyDetail> {
  // Each new company has its own cache key, because the one that was created before it may still be
  // saving.
  const cacheKey = useId()
  return useLoad<CompanyDetail>(
    ['company', cacheKey],
    // Once the new company is saved, a reload must not replace it with an empty one.
    async (_signal, currentCompany) => currentCompany ?? createBlankCompany(isOwn),
    { enabled },
  )
}

/** Loads a company for editing. Fails if the user can't see any of its tabs. */
async function loadEditableCompany(ref: CompanyRef, signal: AbortSignal): Promise<CompanyDetail> {
  const detail = await loadCompany(ref, signal).catch((failure: unknown) => {
    throw getNoCompanyReason(failure)
      ? new Error('Your company hasn’t been set up yet. Please contact your administrator.')
      : failure
  })
  if (getVisibleCompanyTabs(detail).length === 0)
    throw new Error("You don't have permission to access this company workspace.")
  return detail
}
