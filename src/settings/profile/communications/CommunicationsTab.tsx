/*
 * Lays out the communications settings and decides which parts a role may see. The profile form
 * and the connected accounts are passed in, so the switch at the top, the assistants' section and
 * the workflow toggles all edit one draft. Sections that need the loaded profile are handed to
 * `EmailPreferences` as slots and stay empty until `record` exists. The `section` prop picks what
 * opens first, while a counter lets the call availability controls open the assistants' section
 * later.
 */
import { useState } from 'react'
import type { OwnHost } from '../../../kit/panels/index.ts'
import { ErrorNotices } from '../../../kit/ui/index.ts'
import type { Role } from '../../../lib/session.ts'
import { EmailPreferences } from '../../../panels/email/index.ts'
import { CallAvailabilitySettings } from '../../../panels/service-requests/index.ts'
import type { Profile } from '../useUserProfileForm.ts'
import { AssistantsSection } from './AssistantsSection.tsx'
import { EmailAccountsSection } from './EmailAccountsSection.tsx'
import type { ConnectedAccounts } from './useProviderConnections.ts'
import { WorkflowAutomationsSection } from './WorkflowAutomationsSection.tsx'

interface CommunicationsTabProps {
  profile: Profile
  accounts: ConnectedAccounts
  role: Role
  host: OwnHost<'profile'>
  /** Section to open first, for example "email_accounts". */
  section: string | null
  /**
   * Covers the whole profile, not just this tab, and is passed on to hold back the jump to the
   * service settings.
   */
  hasUnsavedChanges: boolean
  onOpenNews: () => void
}

export function CommunicationsTab(props: CommunicationsTabProps) {
  const { profile, accounts, role, host, section, hasUnsavedChanges, onOpenNews } = props
  // `savedFields` is the baseline for the draft: it tells whether the switch has changed, and
  // supplies the values to restore when the assistant is switched off.
  const { form, savedFields } = profile
  /** Each increase opens the section with the assistants' settings. */
  const [assistantsOpenSignal, setAssistantsOpenSignal] = useState(
    section === 'email_assistant' ? 1 : 0,
  )
  const record = profile.load.data
  const isEmailAssistantOn = form.values.email_assistant_active
  // Other roles see neither the availability controls nor the assistant and workflow sections. The
  // email accounts don't depend on this.
  const hasAssistants = role === 'admin' || role === 'staff'
  // An empty list is truthy, so an account list that loaded without entries gives a default inbox
  // of null, not undefined. The assistants' section relies on that difference to show "No default
  // inbox selected" only after loading.
  const connections = accounts.list.data?.connections
  // Undefined until the accounts have loaded, and null if there is no default inbox.
  const defaultInbox = connections && (connections.find((it) => it.is_default_email) ?? null)

  return (
    <>
      <ErrorNotices loadState={profile.load} />
      {hasAssistants && (
        <CallAvailabilitySettings
          onSettings={() => setAssistantsOpenSignal((signal) => signal + 1)}
          emailEnabled={record !== undefined}
          emailActive={isEmailAssistantOn}
          emailBusy={profile.load.loading || form.saving}
          emailDirty={isEmailAssistantOn !== savedFields.email_assistant_active}
          onEmailChange={(isActive) =>
            form.change({
              // Discard changes to the reason and the duration, which only apply while the Email
              // Assistant is on.
              ...(!isActive && {
                email_assistant_reason: savedFields.email_assistant_reason,
                email_assistant_custom_reason: savedFields.email_assistant_custom_reason,
                email_assistant_duration: savedFields.email_assistant_duration,
              }),
              email_assistant_active: isActive,
            })
          }
        />
      )}
      <EmailPreferences
        accountSettings={
          record && (
            <EmailAccountsSection
              accounts={accounts}
              shouldOpen={section === 'email_accounts'}
              onOpenIntegrations={() => host.open('integrations')}
            />
          )
        }
        assistantSettings={
          record &&
          hasAssistants && (
            <AssistantsSection
              record={record}
              form={form}
              inbox={defaultInbox}
              openSignal={assistantsOpenSignal}
              hasUnsavedChanges={hasUnsavedChanges}
              onOpenServiceSettings={() => host.open('service_requests', SERVICE_SETTINGS)}
            />
          )
        }
        workflowSettings={
          record &&
          hasAssistants && <WorkflowAutomationsSection form={form} onOpenNews={onOpenNews} />
        }
        focusPriorityWatches={section === 'priority_watches'}
      />
    </>
  )
}

/**
 * Declared below the component, which works because it is read in a click handler, after the
 * module has been evaluated.
 */
const SERVICE_SETTINGS = {
  initialTab: 'settings',
  settingsFocus: { section: 'reception', revision: 1 },
} as const
