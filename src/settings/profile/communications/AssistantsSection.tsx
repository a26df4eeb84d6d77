/*
 * Shows whether the Email Assistant is on and which inbox it uses, plus fields for its reason and
 * duration while it is on. Draft values come from `form`, whereas `record` holds the loaded
 * profile, and comparing the two gives the "Not saved yet" mark. The parent supplies the inbox,
 * the open signal and the unsaved-changes flag. A click that would open the service settings is
 * held back while there are unsaved changes, and a notice appears instead.
 */
import { useState } from 'react'
import type { Form } from '../../../kit/data/index.ts'
import {
  Badge,
  DetailList,
  FieldGrid,
  HelpPopover,
  HelpTrigger,
  HintText,
  Notice,
  Section,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { flag, text } from '../../../lib/read.ts'
import { formatDateTime } from '../../../lib/time.ts'
import {
  LiveTransferNumbers,
  PhoneAssistantStatus,
} from '../../../panels/service-requests/index.ts'
import { EMAIL_ASSISTANT_DURATIONS, EMAIL_ASSISTANT_REASONS } from '../emailAssistant.ts'
import type { ProfileFields, ProfileRecord } from '../profile.ts'
import { getConnectionLabelWithEmail, type ProviderConnection } from './connections.ts'

interface AssistantsSectionProps {
  record: ProfileRecord
  /**
   * The same form that the switch in `CommunicationsTab` changes, so turning the assistant on
   * there makes the settings below appear before anything is saved.
   */
  form: Form<ProfileFields>
  /** The default inbox. Null if none is selected, undefined until the accounts have loaded. */
  inbox: ProviderConnection | null | undefined
  /** Opens the section and scrolls to it each time this number increases. */
  openSignal: number
  /** Whether any part of the profile has unsaved changes. */
  hasUnsavedChanges: boolean
  /**
   * Called only when there are no unsaved changes. The parent can therefore leave this section
   * without checking for them again.
   */
  onOpenServiceSettings: () => void
}

/** Settings for the assistants that answer emails and phone calls for the user. */
export function AssistantsSection(props: AssistantsSectionProps) {
  const { record, form, inbox, openSignal, hasUnsavedChanges, onOpenServiceSettings } = props
  // Set by a refused click, not by the unsaved changes themselves, so merely editing the profile
  // does not show the notice.
  const [showsSaveFirstNotice, setShowsSaveFirstNotice] = useState(false)
  // Clears the notice as soon as the changes are saved or undone. Setting state during render
  // makes React render again at once, and the condition is then false, so this doesn't loop.
  // Without it, the notice would stay until the next click even though nothing is left to save.
  if (showsSaveFirstNotice && !hasUnsavedChanges) setShowsSaveFirstNotice(false)
  const isOn = form.values.email_assistant_active
  const emailAssistantStatus = <EmailAssistantStatus isOn={isOn} record={record} />
  return (
    <Section toolGroup="pf" icon="robot" title="Email and Phone Assistants" openSignal={openSignal}>
      <HelpPopover title="Email and Phone Assistants">
        <HintText>
          Manage your email responses and review where live calls transfer. When Email Assistant is
          activated, Quorvin monitors your default inbox and responds to incoming emails on your
          behalf — like a personal assistant. Quorvin always identifies itself as the AI assistant
          and CC's you on every response.
        </HintText>
      </HelpPopover>
      <DetailList
        details={[
          [
            'Inbox used',
            inbox !== undefined && (
              <>
                {inbox ? getConnectionLabelWithEmail(inbox) : 'No default inbox selected'}{' '}
                <HelpTrigger variant="assistant-help" title="Email Assistant inbox">
                  <p>
                    Email Assistant monitors one exact inbox at a time. Live chat can check every
                    connected inbox.
                  </p>
                </HelpTrigger>
              </>
            ),
          ],
          ['Email Assistant', emailAssistantStatus],
        ]}
      />
      {isOn && <EmailAssistantSettings form={form} />}
      <PhoneAssistantStatus />
      <LiveTransferNumbers
        disabled={form.saving}
        onOpenServiceSettings={() => {
          // With unsaved changes this stores true and the next line opens nothing. Without any, it
          // stores false and the settings open.
          setShowsSaveFirstNotice(hasUnsavedChanges)
          if (!hasUnsavedChanges) onOpenServiceSettings()
        }}
      />
      {showsSaveFirstNotice && (
        <Notice tone="error">Save your changes before opening Service Requests Settings.</Notice>
      )}
    </Section>
  )
}

/**
 * `isOn` is the draft value, while the end time and the reason come from the saved record. If the
 * saved value is on and the user switches it off, the result is "Off Not saved yet", without the
 * end time or reason. Newly picked reasons and durations don't show here until the record itself
 * changes.
 */
function EmailAssistantStatus({ isOn, record }: { isOn: boolean; record: ProfileRecord }) {
  const until = formatDateTime(record['email_assistant_until'], { year: false })
  const reason = text(record['email_assistant_status'])
  return (
    <span role="status" aria-label="Email Assistant status">
      <Badge tone={isOn ? 'success' : 'neutral'}>{isOn ? 'On' : 'Off'}</Badge>
      {isOn !== flag(record['email_assistant_active']) && ' Not saved yet'}
      {isOn && until && ` Until ${until}`}
      {isOn && reason && ` · ${reason}`}
    </span>
  )
}

/**
 * Rendered only while the draft switch is on. The text field for a custom reason appears when the
 * reason is "custom"; picking another reason hides that field, but nothing here clears its text.
 */
function EmailAssistantSettings({ form }: { form: Form<ProfileFields> }) {
  return (
    <>
      <FieldGrid columns={2}>
        <SelectField
          label="Email Assistant reason"
          {...form.field('email_assistant_reason')}
          assistantFieldName="reasonSelect"
          options={[
            { value: '', label: 'Select a reason...' },
            ...EMAIL_ASSISTANT_REASONS,
            { value: 'custom', label: 'Custom...' },
          ]}
        />
        {form.values.email_assistant_reason === 'custom' && (
          <TextField
            label="Your reason"
            placeholder="Enter custom reason..."
            {...form.field('email_assistant_custom_reason')}
            assistantFieldName="customReason"
          />
        )}
        <SelectField
          label="Email Assistant duration"
          {...form.field('email_assistant_duration')}
          assistantFieldName="emailAssistantDuration"
          options={EMAIL_ASSISTANT_DURATIONS}
        />
      </FieldGrid>
      <HelpPopover title="Email Assistant in chat">
        <HintText>
          You can also activate this via chat:{' '}
          <em>"Hey Quorvin, I'm in a meeting for 3 hours — monitor my emails"</em>
        </HintText>
      </HelpPopover>
    </>
  )
}
