import { Briefcase } from 'lucide-react'
import { useState } from 'react'
import type { Form } from '../../../kit/data/index.ts'
import {
  CheckboxField,
  FieldGrid,
  HelpPopover,
  HintText,
  NumberField,
  Section,
  SelectField,
  TextAreaField,
  TextField,
  ToggleRow,
} from '../../../kit/ui/index.ts'
import { parseNumber, extractNumberText } from '../../../lib/numbers.ts'
import { getNativeBridge } from '../../../lib/session.ts'
import type { ProfileFields, ProfileRecord, ProfileText } from '../profile.ts'
import type { Profile } from '../useUserProfileForm.ts'
import {
  EDUCATIONS,
  GENDERS,
  PROFILE_TIMEZONES,
  PRONOUNS,
  RESPONSE_LENGTHS,
  TECHNICAL_LEVELS,
} from './choices.ts'
import { hasSetupContent } from '../../guided-setup/fields.ts'
import { GuidedSetup } from '../../guided-setup/index.ts'
import { MobileAppLock } from './MobileAppLock.tsx'
import { AccountAndSecuritySection } from './AccountAndSecuritySection.tsx'

interface ProfileDetailsFormProps {
  profile: Profile
  record: ProfileRecord
  /** Whether the user can save suggested entries for People & Dates. */
  allowFacts: boolean
}

/** Form with the user's personal data. The save button below it saves all sections. */
export function ProfileDetailsForm({ profile, record, allowFacts }: ProfileDetailsFormProps) {
  const { form } = profile
  const [wasInitiallyFilled] = useState(() => hasSetupContent('profile', form.values))
  const guidedSetup = (
    <GuidedSetup
      target="profile"
      context={form.values}
      compact={wasInitiallyFilled}
      allowFacts={allowFacts}
      onUse={({ values }) => form.change(getFieldsFromSuggestion(values, form.values))}
    />
  )
  const bridge = getNativeBridge()
  return (
    <>
      {!wasInitiallyFilled && guidedSetup}
      <AccountAndSecuritySection profile={profile} record={record} />
      {bridge && bridge.biometricsEnabled !== false && <MobileAppLock bridge={bridge} />}
      <Section toolGroup="pf" icon="person" title="Personal Identity">
        <FieldGrid columns={2}>
          <SelectField
            label="Pronouns"
            options={PRONOUNS}
            {...getProfileFieldProps(form, 'pronouns')}
          />
          <SelectField label="Gender" options={GENDERS} {...getProfileFieldProps(form, 'gender')} />
          <TextField label="Birthday" type="date" {...getProfileFieldProps(form, 'birthday')} />
          <TextField
            label="Nationality"
            placeholder="Country"
            {...getProfileFieldProps(form, 'nationality')}
          />
        </FieldGrid>
      </Section>
      <ContactSection form={form} />
      <Section toolGroup="pf" icon={<Briefcase />} title="Professional">
        <FieldGrid columns={2}>
          <TextField
            label="Title"
            placeholder="Your job title"
            {...getProfileFieldProps(form, 'title')}
          />
          <TextField label="Company" {...getProfileFieldProps(form, 'company')} />
          <TextField
            label="Industry"
            placeholder="e.g., Healthcare, Tech"
            {...getProfileFieldProps(form, 'industry')}
          />
          <NumberField
            label="Years Experience"
            min={0}
            max={60}
            {...form.field('years_experience')}
            assistantFieldName="profile.years_experience"
          />
          <SelectField
            label="Education"
            options={EDUCATIONS}
            {...getProfileFieldProps(form, 'education')}
          />
          <SelectField
            label="Technical Level"
            options={TECHNICAL_LEVELS}
            {...getProfileFieldProps(form, 'technical_proficiency')}
            value={form.values.technical_proficiency || 'non_technical'}
          />
        </FieldGrid>
      </Section>
      <Section toolGroup="pf" icon="info" title="About You">
        <TextField
          label="Hobbies & Interests"
          placeholder="e.g., Guitar, hiking, sci-fi movies"
          {...getProfileFieldProps(form, 'hobbies')}
        />
        <TextAreaField
          label="Bio"
          placeholder="Tell Quorvin a bit about yourself..."
          {...getProfileFieldProps(form, 'bio')}
        />
      </Section>
      <Section toolGroup="pf" icon="heart" title="Personal Assistant Notes">
        <HelpPopover title="Personal Assistant Notes">
          <HintText>
            Tell Quorvin anything you'd like it to keep in mind — daily reminders, personal goals,
            preferences, things to check in on. Quorvin will weave these in naturally, like a
            colleague who remembers. These notes surface once per day at most — never nagging.
          </HintText>
        </HelpPopover>
        <TextAreaField
          label="Personal Assistant Notes"
          hideLabel
          rows={4}
          placeholder="e.g., I'm trying to eat healthier — suggest a fresh meal idea when I start my day. Remind me about my workout schedule on Mondays."
          {...getProfileFieldProps(form, 'personal_preferences')}
        />
      </Section>
      <CommunicationSection form={form} />
      {wasInitiallyFilled && guidedSetup}
    </>
  )
}

interface SectionProps {
  form: Form<ProfileFields>
}

const ContactSection = ({ form }: SectionProps) => (
  <Section toolGroup="pf" icon="phone" title="Contact Information">
    <FieldGrid columns={3}>
      <TextField label="Cell Phone" inputMode="tel" {...getProfileFieldProps(form, 'cell_phone')} />
      <TextField label="Home Phone" inputMode="tel" {...getProfileFieldProps(form, 'home_phone')} />
      <TextField label="Work Phone" inputMode="tel" {...getProfileFieldProps(form, 'work_phone')} />
      <div className="qv-field-wide">
        <HintText>
          By saving a cell phone number, you agree to receive SMS notifications. Msg & data rates
          may apply. Reply STOP to opt out.
        </HintText>
      </div>
      <TextField
        className="qv-field-wide"
        label="Address"
        {...getProfileFieldProps(form, 'address')}
      />
      <TextField label="State" {...getProfileFieldProps(form, 'state')} />
      <TextField label="Zip" {...getProfileFieldProps(form, 'zip')} />
      <SelectField
        label="Timezone"
        options={[{ value: '', label: 'Select timezone...' }, ...PROFILE_TIMEZONES]}
        {...getProfileFieldProps(form, 'timezone')}
      />
    </FieldGrid>
    <ToggleRow
      icon="pin"
      iconColor="accent"
      label="Use my device location for travel"
      help="Off by default. When enabled, Quorvin may request a fresh browser location when you send a message. Coordinates are used only for that request and are not saved to chat, memory, or your profile."
      {...form.field('location_services_enabled')}
      assistantFieldName="checked"
    />
  </Section>
)

const CommunicationSection = ({ form }: SectionProps) => (
  <Section toolGroup="pf" icon="chat" title="Communication Preferences">
    <FieldGrid columns={2}>
      <SelectField
        label="Response Length"
        help='You can also say "keep it short" or "go deeper" in chat anytime.'
        options={RESPONSE_LENGTHS}
        {...getProfileFieldProps(form, 'response_length')}
        value={form.values.response_length || 'concise'}
      />
      <TextField
        label="Languages Spoken"
        placeholder="e.g., English, Spanish"
        {...getProfileFieldProps(form, 'languages')}
      />
    </FieldGrid>
    <div>
      <CheckboxField
        label="Receive reminder emails"
        {...form.field('reminder_emails_enabled')}
        assistantFieldName="profile.reminder_emails_enabled"
      />
      <CheckboxField
        label="Tell me about new features"
        help="A brief introduction to major additions available to you, when you start chatting. Already-mentioned features and routine fixes are skipped. This setting is separate from your daily reminders."
        {...form.field('feature_updates_enabled')}
      />
    </div>
  </Section>
)

/**
 * Converts a suggestion into values of this form. Suggestions only contain strings, and can include
 * fields that the form doesn't have.
 */
function getFieldsFromSuggestion(
  suggested: Readonly<Record<string, string>>,
  values: ProfileFields,
) {
  const texts: Partial<ProfileFields> = Object.fromEntries(
    Object.entries(suggested).filter(
      ([name]) => typeof values[name as keyof ProfileFields] === 'string',
    ),
  )
  const { years_experience: years } = suggested
  if (years === undefined) return texts
  const count = parseNumber(extractNumberText(years))
  if (count === null && years.trim()) throw new Error('Enter your years of experience as a number.')
  return { ...texts, years_experience: count }
}

/** Returns the props for a text field of the profile. */
export const getProfileFieldProps = (form: Form<ProfileFields>, name: ProfileText) => ({
  ...form.field(name),
  assistantFieldName: `profile.${name}`,
})
