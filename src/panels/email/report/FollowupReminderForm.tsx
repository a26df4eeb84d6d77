import { useState } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import {
  Button,
  HintText,
  Notice,
  ActionError,
  SelectField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { MailboxSection } from '../mailbox/MailboxSection.tsx'
import { saveFollowupReminder } from './messageActions.ts'
import type { EmailReference } from './emailChanges.ts'

const DIRECTIONS = [
  { value: 'needs_my_reply', label: 'Needs my reply' },
  { value: 'waiting', label: 'Waiting for a reply — I have already replied' },
]

const NO_REMINDER_TIME = { due: '' }

export function FollowupReminderForm({ emailReference }: { emailReference: EmailReference }) {
  // Not part of the form's values, so it stays selected after a save, and doesn't count as unsaved
  // input.
  const [direction, setDirection] = useState('needs_my_reply')
  const [successMessage, setSuccessMessage] = useState('')
  const form = useForm(NO_REMINDER_TIME, async ({ due }) => {
    setSuccessMessage('')
    setSuccessMessage(await saveFollowupReminder(emailReference, direction, due))
    // The form continues with the returned values, so this clears the field.
    return NO_REMINDER_TIME
  })
  return (
    <MailboxSection
      compact
      icon="clock"
      title="Follow up on this email"
      hint="Choose what to track and when to remind you."
    >
      <SelectField
        label="Track"
        assistantFieldName="followupDirection"
        value={direction}
        onChange={setDirection}
        options={DIRECTIONS}
      />
      <TextField
        label="Remind me at (your local time)"
        type="datetime-local"
        {...form.field('due')}
        // The assistant knows this field by another name.
        assistantFieldName="followupTime"
      />
      <Toolbar>
        <Button
          // During a save, only buttons of this type accept another click, which saves newer input.
          type="submit"
          busy={form.saving}
          disabled={!form.values.due}
          onClick={() => void form.submit()}
        >
          Save follow-up
        </Button>
      </Toolbar>
      {successMessage && <Notice tone="success">{successMessage}</Notice>}
      <ActionError>{form.error}</ActionError>
      <HintText>
        Choose your Sent folder in Email Preferences first. A matching reply clears the reminder.
      </HintText>
    </MailboxSection>
  )
}
