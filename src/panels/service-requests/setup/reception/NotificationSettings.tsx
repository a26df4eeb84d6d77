import { memo, useState } from 'react'
import { useStableCallback } from '../../../../kit/data/index.ts'
import {
  Badge,
  CheckboxField,
  HelpTrigger,
  FormSaveBar,
  Section,
  SelectField,
} from '../../../../kit/ui/index.ts'
import type { ReceptionSettings, ReceptionUser, Recipient, Recipients } from '../../settings.ts'
import type { Settings } from '../../useServiceRequestSettings.ts'
import { ReceptionAccessGuard } from './ReceptionAccessGuard.tsx'
import { ReceptionHelp } from './ReceptionHelp.tsx'
import { useReceptionSettingsForm } from './useReceptionSettingsForm.ts'

const KINDS = [
  { kind: 'phone', label: 'Incoming calls' },
  { kind: 'email', label: 'Incoming service emails' },
] as const

const REMINDERS = [
  { value: 'daily', label: 'Once per day' },
  { value: 'off', label: 'No repeat reminders' },
] as const

interface NotificationsProps {
  settings: Settings
  /** Whether a link has opened this section. Everything in it is then expanded. */
  isFocused: boolean
}

/** Settings for who is notified of calls and emails, and for reminders. */
export const NotificationSettings = ({ settings, isFocused }: NotificationsProps) => (
  <ReceptionAccessGuard reception={settings.data?.reception}>
    {(reception) => (
      <ReceptionNotificationsForm reception={reception} settings={settings} isFocused={isFocused} />
    )}
  </ReceptionAccessGuard>
)

interface NotificationsFormProps extends NotificationsProps {
  reception: ReceptionSettings
}

function ReceptionNotificationsForm({ reception, settings, isFocused }: NotificationsFormProps) {
  const { recipients, reminder_frequency, users } = reception
  const form = useReceptionSettingsForm(
    settings,
    { recipients, reminder_frequency },
    // Send the form's values unchanged. If no reminder frequency has been saved yet, the form
    // displays "daily" and also saves it.
    (values) => values,
  )
  const { phone, email } = form.values.recipients
  const isRecipientOnTeam = ({ user_id }: Recipient) => users.some(({ id }) => id === user_id)
  const hasRecipients = phone.some(isRecipientOnTeam) && email.some(isRecipientOnTeam)
  const [hadRecipientsInitially] = useState(hasRecipients)
  const setOrRemoveRecipient = useStableCallback(
    (kind: keyof Recipients, userId: number, newEntry: Recipient | null) => {
      const { recipients: current } = form.values
      const changedRecipients = setEntryOfUser(current[kind], userId, newEntry)
      form.change({ recipients: { ...current, [kind]: changedRecipients } })
    },
  )
  return (
    <form onSubmit={form.submit} className="qv-reception" aria-label="Notification settings">
      <Section
        title="Notification recipients"
        hint={`${phone.filter(isRecipientOnTeam).length} for calls · ${email.filter(isRecipientOnTeam).length} for emails`}
        initiallyOpen={isFocused || !hadRecipientsInitially}
        mountOnOpen
        hidesTitleFromAssistant
      >
        <h4>
          Team notifications
          <HelpTrigger variant="assistant-help" title="Notification recipients">
            <ReceptionHelp />
            <p>
              Select one or more teammates for calls and incoming service emails. Selected people
              always receive push and an internal message. Email is an additional choice.
            </p>
            <p>
              Each person needs to sign in to the QV mobile app and allow notifications. A missing
              device does not disable their alerts; delivery remains retryable.
            </p>
            {reception.using_workflow_defaults && (
              <p>
                These recipients currently come from your workflow settings. Saving here sets the
                reception recipients for this tenant.
              </p>
            )}
          </HelpTrigger>
        </h4>
        {KINDS.map(({ kind, label }) => (
          <fieldset key={kind} className="qv-reception-people">
            <legend>{label}</legend>
            {users.map((user) => (
              <RecipientRow
                key={user.id}
                kind={kind}
                user={user}
                recipient={form.values.recipients[kind].find(({ user_id }) => user_id === user.id)}
                onChange={setOrRemoveRecipient}
              />
            ))}
            {form.values.recipients[kind]
              .filter((recipient) => !isRecipientOnTeam(recipient))
              .map(({ user_id }) => (
                <CheckboxField
                  key={user_id}
                  label="No longer available"
                  value
                  onChange={() => setOrRemoveRecipient(kind, user_id, null)}
                />
              ))}
          </fieldset>
        ))}
      </Section>
      <div className="qv-reception-line">
        <SelectField
          label="Unclaimed request reminders"
          options={REMINDERS}
          {...form.field('reminder_frequency')}
        />
        <HelpTrigger variant="assistant-help" title="Reminder frequency">
          <p>
            New calls and messages always send their initial push and internal alert; email follows
            the selected recipients. Each unclaimed request can repeat once every 24 hours. Turning
            repeats off keeps new alerts on. This shared setting applies to incoming calls and
            service emails, not morning or afternoon briefings.
          </p>
        </HelpTrigger>
      </div>
      <FormSaveBar form={form} saveLabel="Save notification settings" canSave={hasRecipients} />
    </form>
  )
}

/**
 * Adds a user to a list of recipients, or replaces their entry at the same position. Removes them if
 * `newEntry` is null.
 */
function setEntryOfUser(
  recipients: readonly Recipient[],
  userId: number,
  newEntry: Recipient | null,
): Recipient[] {
  const isListed = recipients.some((entry) => entry.user_id === userId)
  if (newEntry && isListed)
    return recipients.map((entry) => (entry.user_id === userId ? newEntry : entry))
  const otherRecipients = recipients.filter((entry) => entry.user_id !== userId)
  return newEntry ? [...otherRecipients, newEntry] : otherRecipients
}

interface PersonProps {
  /** What the person is notified of. */
  kind: keyof Recipients
  user: ReceptionUser
  recipient: Recipient | undefined
  onChange: (kind: keyof Recipients, userId: number, newEntry: Recipient | null) => void
}

const RecipientRow = memo(({ kind, user, recipient, onChange }: PersonProps) => (
  <div className="qv-reception-person">
    <CheckboxField
      label={user.name}
      help={user.email}
      assistantFieldName={`${kind}.${user.name}`}
      value={recipient !== undefined}
      onChange={(isOn) => onChange(kind, user.id, isOn ? { user_id: user.id, email: true } : null)}
    />
    {recipient && (
      <>
        <Badge>Push + internal</Badge>
        <CheckboxField
          label="Email"
          aria-label={`Email ${user.name}`}
          value={recipient.email}
          onChange={(email) => onChange(kind, user.id, { ...recipient, email })}
        />
        {!user.push_device_registered && <Badge tone="warning">No mobile device</Badge>}
      </>
    )}
  </div>
))
RecipientRow.displayName = 'RecipientRow'
