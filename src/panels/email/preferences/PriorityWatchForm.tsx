import { useForm, type Form } from '../../../kit/data/index.ts'
import { EditForm, FieldGrid, TextAreaField, TextField, ToggleRow } from '../../../kit/ui/index.ts'
import {
  deviceTimeZone,
  formatLocalIsoDateTime,
  parseTimeFromService,
  convertLocalTimeToUtc,
} from '../../../lib/time.ts'
import { PersonSearch } from './PersonSearch.tsx'
import {
  findContactsAndUsers,
  savePriorityWatch,
  type EmailPreferencesRecord,
} from './preferences.ts'
import {
  canSaveWatch,
  WATCH_SWITCHES,
  getDraftChangesToWatchPerson,
  type WatchDraft,
} from './watches.ts'
import { PriorityWatchTargetFields } from './PriorityWatchTargetFields.tsx'
import { getWatchRequestBody } from './watchRequestBody.ts'

interface WatchFormProps {
  /** The watch to edit. Has no ID if it's a new one. */
  initialWatch: WatchDraft
  /** Whether calls can be watched, and if not, why. */
  phone: EmailPreferencesRecord['phone_watch']
  /** Runs the request that saves the watch, shows the message, and reloads the lists. */
  saveAndReload: (sendRequest: () => Promise<unknown>, message: string) => Promise<void>
  onClose: () => void
}

/** Form for adding or editing a priority watch. */
export function PriorityWatchForm({ initialWatch, phone, saveAndReload, onClose }: WatchFormProps) {
  const isNew = !initialWatch.id
  const submitWatch = async (values: WatchDraft) => {
    await saveAndReload(
      () => savePriorityWatch(getWatchRequestBody(values, initialWatch)),
      isNew ? 'Priority watch added.' : 'Priority watch updated.',
    )
    // The form continues with the returned values. After adding a watch, these are the initial ones.
    return isNew ? initialWatch : values
  }
  const form = useForm(initialWatch, submitWatch, {
    createsRecord: isNew,
    onSaved: onClose,
  })
  const { values, change } = form
  return (
    <EditForm
      form={form}
      label={isNew ? 'Add Priority Watch' : 'Edit Priority Watch'}
      saveLabel={isNew ? 'Save Priority Watch' : 'Save Changes'}
      canSave={canSaveWatch(values)}
      columns={1}
      noValidate
      onCancel={onClose}
    >
      <strong>{isNew ? 'Add Priority Watch' : `Editing: ${initialWatch.display_name}`}</strong>
      <TextField
        label="Priority Watch name"
        placeholder="Display name, e.g. Orrin Delacotte"
        autoFocus
        {...form.field('display_name')}
        // The assistant knows this field by another name.
        assistantFieldName="watchDraft.display_name"
      />
      <PersonSearch
        label="Search Contact or User Manager"
        placeholder="Search Contact or User Manager"
        assistantFieldName="identityQuery"
        find={findContactsAndUsers}
        minLength={2}
        onPick={(person) => change(getDraftChangesToWatchPerson(values, person))}
      />
      <PriorityWatchTargetFields form={form} />
      <TextAreaField
        label="What should Quorvin watch for? (optional)"
        rows={4}
        maxLength={1000}
        placeholder="For example: Apple’s decision or questions about our app submission. Leave sender targets empty to watch this topic across senders."
        {...form.field('topic')}
      />
      <WatchEndField form={form} />
      {values.email_enabled && (
        <>
          <TextField
            label="Connected inbox"
            placeholder={
              isNew
                ? 'Email address (required if several are connected)'
                : 'Keep current inbox selection'
            }
            inputMode="email"
            disabled={values.all_accounts}
            {...form.field('account_reference')}
          />
          <ToggleRow
            label="Use all my inboxes, including future connections"
            {...form.field('all_accounts')}
          />
        </>
      )}
      <FieldGrid columns={2} className="qv-mail-alerts">
        <ToggleRow label="Watch email" {...form.field('email_enabled')} />
        <ToggleRow
          label="Watch calls & phone messages"
          help={phone.message || 'Set up your Phone Agent in Service Requests → Settings first.'}
          disabled={!phone.available && !values.phone_enabled}
          {...form.field('phone_enabled')}
        />
        {WATCH_SWITCHES.map(({ name, label }) => (
          <ToggleRow
            key={name}
            label={label}
            help={name === 'immediate_alert_enabled' && IMMEDIATE_ALERT_HELP}
            {...form.field(name)}
          />
        ))}
      </FieldGrid>
    </EditForm>
  )
}

const IMMEDIATE_ALERT_HELP =
  'For confirmed watch matches: bell, push, email, and private chat. Requires the profile switch below; replaces this watch’s normal delivery choices.'

/** The form holds the end of the watch in UTC, but the field displays and returns local time. */
function WatchEndField({ form }: { form: Form<WatchDraft> }) {
  const expiresAt = parseTimeFromService(form.values.expires_at)
  return (
    <TextField
      label="Stop watching (optional)"
      type="datetime-local"
      help={`Shown in ${deviceTimeZone()}. Or ask Quorvin to set “today”.`}
      {...form.field('expires_at')}
      assistantFieldName="watchDraft.expires_at"
      value={expiresAt ? formatLocalIsoDateTime(expiresAt) : ''}
      onChange={(text) => form.change({ expires_at: convertLocalTimeToUtc(text) ?? '' })}
    />
  )
}
