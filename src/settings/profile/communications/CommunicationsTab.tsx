import { useState } from 'react'
import type { Form } from '../../../kit/data/index.ts'
import type { OwnHost } from '../../../kit/panels/index.ts'
import { Button, RecordStates, ToggleRow } from '../../../kit/ui/index.ts'
import type { Role } from '../../../lib/session.ts'
import type { ProfileFields } from '../profile.ts'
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
              <AnswerMyEmail
                form={form}
                isPending={
                  form.values.email_assistant_active !== Boolean(record['email_assistant_active'])
                }
                onSettings={() => setRequest((count) => count + 1)}
              />
            )}
            {accountSettings}
            {assistantSettings}
            {workflowSettings}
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

interface AnswerMyEmailProps {
  form: Form<ProfileFields>
  /** It was switched, but not saved. */
  isPending: boolean
  /** Shows for how long, and why. */
  onSettings: () => void
}

const AnswerMyEmail = ({ form, isPending, onSettings }: AnswerMyEmailProps) => (
  <div className="qv-profile-switch">
    <ToggleRow
      label="Answer my email?"
      help={isPending && 'Email change pending save'}
      {...form.field('email_assistant_active')}
      field="checked"
      disabled={form.saving}
    />
    <Button tone="quiet" size="small" icon="settings" onClick={onSettings}>
      Settings
    </Button>
  </div>
)
