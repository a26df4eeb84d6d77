/*
 * Tells users who aren't the owner that the settings are closed to them, and offers Confidential
 * Mode above that message where status and industry allow it. Turning it on updates the loaded
 * record first and then asks for a page reload.
 */
import { EmptyState } from '../../kit/ui/index.ts'
import { shouldShowConfidentialMode } from '../knowledge/confidentialMode.ts'
import { ConfidentialModeCard } from '../knowledge/ConfidentialModeCard.tsx'
import { usePostponedPageReload } from '../knowledge/usePostponedPageReload.ts'
import type { AccountRecord } from './accountRequests.ts'

interface RestrictedViewProps {
  record: AccountRecord
  changeRecord: (update: (record: AccountRecord) => AccountRecord) => void
}

/** Content of the settings for users who don't own the account. */
export function NonOwnerSettingsView({ record, changeRecord }: RestrictedViewProps) {
  const { confidential_mode: status, confidential_mode_industry: industry } = record
  // This view has no form with unsaved input, so nothing here has to hold back the reload.
  const scheduleReload = usePostponedPageReload(false)
  return (
    <>
      {shouldShowConfidentialMode(status, industry) && (
        <ConfidentialModeCard
          status={status}
          canManage={record.can_manage_confidential}
          accountName="this account"
          industry={industry}
          onEnabled={(confidential_mode) => {
            // The update starts from the current record and replaces a single field, so the rest
            // of the loaded data is kept.
            changeRecord((current) => ({ ...current, confidential_mode }))
            scheduleReload()
          }}
        />
      )}
      <EmptyState
        icon="lock"
        title="Account owners only"
        text="Account settings are only available to the account owner. If you need changes, please contact your account administrator."
      />
    </>
  )
}
