import {
  CheckboxField,
  FieldGrid,
  HintText,
  NumberField,
  Section,
  SecretField,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { getSession } from '../../../lib/session.ts'
import {
  EDUCATIONS,
  GENDERS,
  PRONOUNS,
  RESPONSE_LENGTHS,
  TECHNICAL_LEVELS,
} from '../../../settings/index.ts'
import { PrivateSection } from './PrivateSection.tsx'
import type { SectionProps } from './section.ts'

const NOTE_EXAMPLE = `Add private notes about this user that Quorvin should know but the user should never see. Examples:
• Gets short-tempered when deadlines are missed
• Always confirm changes of scope in writing
• VIP: their requests come first
• Has paid late before`

const NOTIFICATIONS = [
  ['workflow_morning_briefing', 'Morning Briefing', '7am daily summary'],
  ['workflow_afternoon_briefing', 'Afternoon Briefing', '3:30pm daily recap'],
  ['workflow_estimate_request', 'Estimate Requests', 'RFQ notifications'],
  ['workflow_meeting_request', 'Meeting Requests', 'Appointment notifications'],
  ['workflow_tech_support', 'Tech Support', 'Support ticket notifications'],
  ['workflow_catch_all', 'Catch-All Emails', 'Unmatched email notifications'],
  ['workflow_daily_tasks_alert', 'Daily Tasks Summary', '4:30pm checklist recap'],
  [
    'workflow_voicemail_alerts',
    'Voicemail Alerts',
    'Voicemail notifications, classification, auto lead creation',
  ],
] as const

/** Fields for personal data, and for how Quorvin communicates with the user. */
export function UserProfileSections({ form, data, userId }: SectionProps) {
  const isNew = userId === null
  const { field } = form
  const isTeamMember = ['admin', 'staff'].includes(form.values.role)
  return (
    <>
      <Section collapsible="phone" title="Account & Security" initiallyOpen>
        <FieldGrid columns={2}>
          <TextField label="Full Name" required {...field('name')} />
          <TextField label="Preferred Name / Nickname" {...field('preferred_name')} />
        </FieldGrid>
        <TextField label="Email" type="email" required {...field('email')} />
        <SecretField
          label={isNew ? 'Password' : 'Reset Password'}
          required={isNew}
          help={isNew ? 'Minimum 6 characters' : 'Leave blank to keep current'}
          placeholder={isNew ? 'Enter password' : 'Leave blank to keep current'}
          // Let browsers save the user's own new password, but not a colleague's.
          {...(userId === getSession().user?.id && { autoComplete: 'new-password' })}
          {...getPasswordFieldProps(form, 'password')}
        />
      </Section>
      <Section collapsible="phone" title="Personal Identity">
        <FieldGrid columns={2}>
          <SelectField label="Pronouns" options={PRONOUNS} {...field('pronouns')} />
          <SelectField label="Gender" options={GENDERS} {...field('gender')} />
          <TextField label="Birthday" type="date" {...field('birthday')} />
          <TextField label="Nationality" {...field('nationality')} />
        </FieldGrid>
      </Section>
      <Section collapsible="phone" title="Contact Information">
        <FieldGrid columns={3}>
          <TextField label="Cell Phone" inputMode="tel" {...field('cell_phone')} />
          <TextField label="Home Phone" inputMode="tel" {...field('home_phone')} />
          <TextField label="Work Phone" inputMode="tel" {...field('work_phone')} />
        </FieldGrid>
        <TextField label="Address" {...field('address')} />
        <FieldGrid columns={3}>
          <TextField label="State" {...field('state')} />
          <TextField label="Zip" {...field('zip')} />
          <SelectField
            label="Timezone"
            options={[
              { value: '', label: 'Select timezone…' },
              ...data.timezones.map((zone) => ({ value: zone, label: zone })),
            ]}
            {...field('timezone')}
          />
        </FieldGrid>
      </Section>
      <Section collapsible="phone" title="Professional">
        <FieldGrid columns={2}>
          <TextField label="Title" {...field('title')} />
          <TextField
            label="Company (Text)"
            placeholder="For display purposes"
            {...field('company')}
          />
          <TextField label="Industry" {...field('industry')} />
          <NumberField
            isTextValue
            label="Years Experience"
            min={0}
            max={60}
            {...field('years_experience')}
          />
          <SelectField label="Education" options={EDUCATIONS} {...field('education')} />
          <SelectField
            label="Technical Level"
            options={TECHNICAL_LEVELS}
            {...field('technical_proficiency')}
          />
        </FieldGrid>
      </Section>
      <Section collapsible="phone" title="About This User">
        <TextField label="Hobbies & Interests" {...field('hobbies')} />
        <TextAreaField label="Bio" rows={3} {...field('bio')} />
      </Section>
      <Section collapsible="phone" title="Personal Assistant Notes">
        <TextAreaField
          label="Personal preferences"
          help="User's personal preferences for Quorvin — daily reminders, goals, things to check in on. Surfaces once per day max."
          rows={4}
          {...field('personal_preferences')}
        />
      </Section>
      <PrivateSection title="Admin Notes" badge="PRIVATE - NEVER SHOWN TO USER">
        <TextAreaField
          label="Private Context for Quorvin"
          help="These notes are injected into Quorvin's context when speaking with this user."
          placeholder={NOTE_EXAMPLE}
          rows={5}
          {...field('note')}
        />
      </PrivateSection>
      {!isNew && isTeamMember && (
        <PrivateSection title="Workflow Subscriptions" badge="ADMIN ONLY">
          <HintText>Control which workflow notifications this user receives.</HintText>
          <FieldGrid columns={2}>
            {NOTIFICATIONS.map(([name, label, help]) => (
              <CheckboxField key={name} label={label} help={help} {...field(name)} />
            ))}
          </FieldGrid>
        </PrivateSection>
      )}
      <Section collapsible="phone" title="Communication Preferences">
        <FieldGrid columns={2}>
          <SelectField
            label="Response Length"
            options={RESPONSE_LENGTHS}
            {...field('response_length')}
          />
          <TextField
            label="Languages Spoken"
            placeholder="e.g., English, Spanish"
            {...field('languages')}
          />
        </FieldGrid>
        <CheckboxField label="Reminder emails enabled" {...field('reminder_emails_enabled')} />
        <CheckboxField label="In-Chat Reminders" {...field('proactive_chat_reminders')} />
      </Section>
    </>
  )
}

/**
 * Returns the props of a password field without the name by which the assistant identifies fields,
 * so that it can't read the password.
 */
export function getPasswordFieldProps(
  form: SectionProps['form'],
  name: 'password' | 'imap_password',
) {
  const { assistantFieldName: _name, ...rest } = form.field(name)
  return rest
}
