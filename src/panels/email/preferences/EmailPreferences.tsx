import { Inbox, ListFilter } from 'lucide-react'
import { useEffect, useEffectEvent, useState, type ReactNode } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useActionRunner, useLoad, type Loaded } from '../../../kit/data/index.ts'
import {
  Badge,
  SelectMenu,
  ErrorNotices,
  FieldGrid,
  HintText,
  Notice,
  Section,
  Skeleton,
  ToggleRow,
  useToast,
} from '../../../kit/ui/index.ts'
import { onAppEvent } from '../../../lib/events.ts'
import '../email.css'
import {
  loadEmailPreferences,
  saveEmailPreference,
  type EmailPreferencesRecord,
  type ListStatus,
  type PreferenceSettings,
} from './preferences.ts'
import { PriorityEmailWatches } from './PriorityEmailWatches.tsx'
import { SenderRules } from './SenderRules.tsx'

interface EmailPreferencesProps {
  /** Sections of the user's profile that are displayed between the email preferences. */
  accountSettings: ReactNode
  assistantSettings: ReactNode
  workflowSettings: ReactNode
  /**
   * Whether the panel was opened to show the people and topics that the assistant watches for.
   * Their section is then expanded.
   */
  focusPriorityWatches?: boolean
}

/**
 * Preferences for email reviews and alerts, combined with related sections of the user's profile.
 */
export function EmailPreferences(props: EmailPreferencesProps) {
  const { accountSettings, assistantSettings, workflowSettings, focusPriorityWatches } = props
  const [status, setStatus] = useState<ListStatus>('active')
  const [search, setSearch] = useState('')
  const [activeEditor, setActiveEditor] = useState<'rule' | 'watch' | null>(null)
  const isFiltered = status !== 'active' || search !== ''
  // The preferences don't depend on the filter of the lists, so they are loaded without it.
  const recordLoad = useLoad(
    ['email preferences', 'active', ''],
    (signal) => loadEmailPreferences('active', '', signal),
    { reloadOnPageReturn: true },
  )
  const filteredRulesAndWatches = useLoad(
    ['email preferences', status, search],
    (signal) => loadEmailPreferences(status, search, signal),
    // Without a filter, this is the same data as `recordLoad`, which already reloads it when the
    // user returns to the page.
    { keepPreviousData: true, reloadOnPageReturn: isFiltered },
  )
  const reloadPreferencesAndLists = async () => {
    await Promise.all([recordLoad.reload(), isFiltered && filteredRulesAndWatches.reload()])
  }
  const handlePreferencesUpdated = useEffectEvent(reloadPreferencesAndLists)
  useEffect(
    () => onAppEvent('quorvin:email-preferences-updated', () => void handlePreferencesUpdated()),
    [],
  )
  usePanelAdapter({
    view: activeEditor ? `email_preferences:${activeEditor}` : 'email_preferences',
    filters: { status, search },
    loading: filteredRulesAndWatches.loading || filteredRulesAndWatches.isPreviousData,
  })
  const record = recordLoad.data
  const listProps = {
    filteredRulesAndWatches,
    filter: {
      status,
      changeStatus: setStatus,
      search,
      changeSearch: (newSearch: string) => setSearch(newSearch.trim()),
    },
    onSaved: reloadPreferencesAndLists,
    onEditing: setActiveEditor,
  }

  return (
    <>
      <ErrorNotices loadState={recordLoad} />
      {accountSettings}
      {(record || !recordLoad.error) && (
        // Show this section even before its data has loaded, so that the sections below don't move.
        <Section
          toolGroup="pf"
          icon={<Inbox aria-hidden="true" />}
          title="Default Inbox Triage"
          hint={getTriageAccountHint(record)}
          mountOnOpen
        >
          {record ? <InboxTriageSettings record={record} recordLoad={recordLoad} /> : <Skeleton />}
        </Section>
      )}
      {assistantSettings}
      {workflowSettings}
      {record && (
        <>
          <PriorityEmailWatches
            {...listProps}
            shouldOpen={focusPriorityWatches ?? false}
            phone={record.phone_watch}
          />
          <Section
            toolGroup="pf"
            icon={<ListFilter aria-hidden="true" />}
            title="Always Show / Always Skip"
            hint="Manage exact sender and domain rules. Delete means archive."
            count={filteredRulesAndWatches.data?.sender_rules.length}
            mountOnOpen
          >
            <SenderRules {...listProps} />
          </Section>
          <Section
            toolGroup="pf"
            icon="bell"
            title="Alert Delivery"
            hint="Global delivery controls. Individual watches may be more restrictive."
            mountOnOpen
          >
            <AlertDelivery record={record} recordLoad={recordLoad} />
          </Section>
        </>
      )}
    </>
  )
}

interface PreferencesProps {
  record: EmailPreferencesRecord
  recordLoad: Loaded<EmailPreferencesRecord>
}

/** Saves a changed email preference immediately. */
function useEmailPreferenceSaver(recordLoad: Loaded<EmailPreferencesRecord>) {
  const toast = useToast(3000)
  const action = useActionRunner()
  return {
    action,
    savePreference: (changes: Partial<PreferenceSettings>) =>
      void action.run('save', 'Email preferences', async () => {
        const { preferences } = await recordLoad.waitForData()
        const answer = await saveEmailPreference(changes, preferences)
        recordLoad.setData((current) => ({
          ...current,
          preferences: answer.preferences,
          capabilities: answer.capabilities ?? current.capabilities,
        }))
        toast('Email preferences saved.')
      }),
  }
}

function getTriageAccountHint(record: EmailPreferencesRecord | undefined): string {
  const hint = 'These rules apply to your default email account'
  if (!record) return hint
  const { provider } = record.capabilities
  return `${hint}: ${provider ? provider.toUpperCase() : 'No inbox connected'}`
}

function InboxTriageSettings({ record, recordLoad }: PreferencesProps) {
  const { preferences, capabilities } = record
  const { action, savePreference } = useEmailPreferenceSaver(recordLoad)
  const { provider, connected, can_change_read_state: canMark } = capabilities
  const options = capabilities.triage_scope_options
  const hasFolders = provider === 'imap' || provider === 'outlook'
  const selectedScope = options.find(({ value }) => value === preferences.triage_scope)
  return (
    <>
      <ErrorNotices actionRunner={action} />
      <div>
        <Badge>{canMark ? 'IMAP read-state controls' : 'Read-only provider'}</Badge>
      </div>
      {hasFolders ? (
        <p>
          Choose review folders inside Email & Calendar Accounts → the account →{' '}
          {provider === 'outlook' ? 'Outlook' : 'IMAP'} Review Folders.
        </p>
      ) : (
        <>
          <SelectMenu
            label="Messages included in default-inbox review"
            help={connected && selectedScope?.description}
            assistantFieldName="data.preferences.triage_scope"
            value={preferences.triage_scope}
            disabled={action.busy || !connected || options.length === 0}
            onChange={(triage_scope) => savePreference({ triage_scope })}
            options={options.map(({ value, label }) => ({ value, label }))}
          />
          <HintText>
            All connected accounts marked Email are available for chat triage—there is no two-inbox
            limit. When you name an account, Quorvin uses it; when you ask for all inboxes, it
            checks each separately. This provider-specific filter applies only when Quorvin uses the
            default inbox without an account named.
          </HintText>
          {capabilities.triage_scope_normalization_notice && (
            <Notice tone="warning">{capabilities.triage_scope_normalization_notice}</Notice>
          )}
        </>
      )}
      <ToggleRow
        label="Mark all emails fetched during triage as read"
        help="Applies to the bounded fetched batch, not only the first ten displayed. This is available only for IMAP."
        assistantFieldName="data.preferences.mark_read_on_triage"
        disabled={action.busy || !canMark}
        value={preferences.mark_read_on_triage}
        onChange={(mark_read_on_triage) => savePreference({ mark_read_on_triage })}
      />
      {!canMark && capabilities.read_state_reason && (
        <HintText>{capabilities.read_state_reason}</HintText>
      )}
    </>
  )
}

function AlertDelivery({ record, recordLoad }: PreferencesProps) {
  const { action, savePreference } = useEmailPreferenceSaver(recordLoad)
  return (
    <>
      <ErrorNotices actionRunner={action} />
      <FieldGrid columns={2} className="qv-mail-alerts">
        {ALERTS.map(({ name, label, help }) => (
          <ToggleRow
            key={name}
            label={label}
            help={help}
            assistantFieldName={`data.preferences.${name}`}
            disabled={action.busy}
            value={record.preferences[name]}
            onChange={(isOn) => savePreference({ [name]: isOn })}
          />
        ))}
      </FieldGrid>
    </>
  )
}

const ALERTS = [
  {
    name: 'immediate_assistant_alerts',
    label: 'Immediate Assistant Alerts',
    help: 'Selected people and watches can alert you by bell, mobile push, email, and your active private chat. Both this switch and the person’s switch must be on. Push requires an authorized device.',
  },
  {
    name: 'emergency_assistant_alerts',
    label: 'Emergency Assistant Alerts',
    help: 'Escalate concrete emergency reports from your Phone Agent or mail sent directly to Quorvin. General inbox mail is checked only while Email Assistant is active. Unverified reports are labeled; urgent wording alone is insufficient.',
  },
  {
    name: 'priority_bell_enabled',
    label: 'Bell alerts',
    help: 'Notify me in Quorvin when an active Priority Watch matches.',
  },
  {
    name: 'priority_email_alert_enabled',
    label: 'Alert emails',
    help: 'Send a short alert to my Quorvin account email.',
  },
  {
    name: 'assistant_priority_bell_enabled',
    label: 'Away-mode email bell alerts',
    help: 'Alert me in Quorvin when a watched person emails while Email Assistant is active.',
  },
  {
    name: 'assistant_priority_email_enabled',
    label: 'Away-mode email alert emails',
    help: 'Email me when a watched person emails while Email Assistant is active.',
  },
  {
    name: 'assistant_phone_priority_bell_enabled',
    label: 'Away-mode phone bell alerts',
    help: 'Alert me in Quorvin when a watched person calls while Email Assistant is active.',
  },
  {
    name: 'assistant_phone_priority_email_enabled',
    label: 'Away-mode phone alert emails',
    help: 'Email me when a watched person calls while Email Assistant is active.',
  },
] as const
