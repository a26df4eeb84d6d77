import { useState } from 'react'
import type { OwnHost } from '../../../kit/panels/index.ts'
import { RecordStates } from '../../../kit/ui/index.ts'
import { flag } from '../../../lib/read.ts'
import type { Role } from '../../../lib/session.ts'
import { EmailPreferences } from '../../../panels/email/index.ts'
import { CallAvailabilitySettings } from '../../../panels/service-requests/index.ts'
import type { Profile } from '../useProfile.ts'
import { AssistantsSection } from './AssistantsSection.tsx'
import { EmailAccountsSection } from './EmailAccountsSection.tsx'
import type { Connections } from './useConnections.ts'
import { WorkflowAutomationsSection } from './WorkflowAutomationsSection.tsx'

interface CommunicationsTabProps {
  profile: Profile
  accounts: Connections
  role: Role
  host: OwnHost<'profile'>
  /** The section that it was opened for. */
  section: string | null
  isDirty: boolean
  onOpenNews: () => void
}

export function CommunicationsTab(props: CommunicationsTabProps) {
  const { profile, accounts, role, host, section, isDirty, onOpenNews } = props
  const { form } = profile
  const [request, setRequest] = useState(section === 'email_assistant' ? 1 : 0)
  const isAnswering = form.values.email_assistant_active
  const hasAssistants = role === 'admin' || role === 'staff'

  return (
    <RecordStates load={profile.record} shape="rows">
      {(record) => {
        const accountSettings = (
          <EmailAccountsSection
            accounts={accounts}
            isWanted={section === 'email_accounts'}
            onOpenIntegrations={
              host.offers('integrations') ? () => host.open('integrations') : undefined
            }
          />
        )
        const assistantSettings = hasAssistants && (
          <AssistantsSection
            record={record}
            form={form}
            inbox={accounts.list.data?.connections.find((it) => it.is_default_email)}
            request={request}
            isDirty={isDirty}
            onOpenServiceSettings={
              host.offers('service_requests')
                ? () => host.open('service_requests', SERVICE_SETTINGS)
                : undefined
            }
          />
        )
        const workflowSettings = hasAssistants && (
          <WorkflowAutomationsSection form={form} onOpenNews={onOpenNews} />
        )
        return (
          <>
            {hasAssistants && (
              <CallAvailabilitySettings
                onSettings={() => setRequest((count) => count + 1)}
                emailEnabled
                emailActive={isAnswering}
                emailBusy={profile.record.loading || form.saving}
                emailDirty={isAnswering !== flag(record['email_assistant_active'])}
                onEmailChange={(isActive) => form.change({ email_assistant_active: isActive })}
              />
            )}
            {hasAssistants ? (
              <EmailPreferences
                accountSettings={accountSettings}
                assistantSettings={assistantSettings}
                workflowSettings={workflowSettings}
                focusPriorityWatches={section === 'priority_watches'}
              />
            ) : (
              accountSettings
            )}
          </>
        )
      }}
    </RecordStates>
  )
}

const SERVICE_SETTINGS = {
  initialTab: 'settings',
  settingsFocus: { section: 'reception', revision: 1 },
} as const
