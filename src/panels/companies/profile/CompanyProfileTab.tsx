/*
 * Renders the profile form from lists of field descriptions: a section receives a list, and
 * CompanyProfileField chooses the input for an entry. Business hours and people don't fit those
 * lists, so they have sections of their own. The inputs keep no state here. They read from the
 * shared `profile` and write back through `profile.field` or `profile.change`, and suggestions
 * from the setup tools enter the same values. Submitting the form passes everything to
 * `profile.submit`, and the submit button in the footer finds the form by its id, PROFILE_FORM.
 */
import { useState } from 'react'
import {
  CheckboxGroupField,
  CheckboxField,
  FieldGrid,
  NumberField,
  Section,
  SelectField,
  TextAreaField,
  TextField,
  BusinessHoursField,
} from '../../../kit/ui/index.ts'
import { GuidedSetup, hasSetupContent } from '../../../settings/index.ts'
import { replaceUnderscoresWithSpaces } from '../company.ts'
import { CompanyRelationship } from '../relationship/CompanyRelationship.tsx'
import type { TabProps } from '../editor/tabs.ts'
import type { ProfileForm } from '../editor/useCompanyProfileForm.ts'
import { getSuggestedProfileChanges } from './getSuggestedProfileChanges.ts'
import {
  BASICS,
  CONTACT,
  DESCRIPTION,
  MISSION,
  NOTES,
  OPERATIONS,
  PITCH,
  POLICIES,
  PROFILE_FORM,
  SOCIAL,
  getTimeZoneOptions,
  type ProfileField,
} from './profileFields.ts'

/**
 * Form with everything that the assistant can tell customers about the company, and with the people
 * who belong to the company.
 */
export function CompanyProfileTab({ profile, detail }: TabProps) {
  // Both values stay the same while the tab is open, so that the layout doesn't change when the user
  // fills in the form and saves it.
  const [isFilled] = useState(() => hasSetupContent('company', profile.values))
  // A company that hasn't been created has no id, or the id 0. Its Basic Information section then
  // starts expanded with the focus in the company name.
  const [isNew] = useState(!detail.company.id)
  return (
    <>
      {/* The setup tools are outside the form, because pressing Enter in them must not save the
          profile. */}
      {!isFilled && <CompanySetupTools profile={profile} isFilled={false} />}
      <CompanyRelationship companyId={detail.company.id} isPrimary={detail.company.is_internal} />
      <form
        id={PROFILE_FORM}
        className="qv-company-columns"
        aria-label="Company profile"
        // Turn off the browser's validation, which would reject websites without a protocol, such
        // as "acme.example".
        noValidate
        onSubmit={profile.submit}
      >
        <div>
          <ProfileSection
            title="Basic Information"
            fields={BASICS}
            profile={profile}
            isFirst={isNew}
          />
          <ProfileSection title="Elevator Pitch" fields={PITCH} profile={profile} />
          <ProfileSection title="Mission & Values" fields={MISSION} columns={1} profile={profile} />
          <ProfileSection title="Contact Information" fields={CONTACT} profile={profile} />
          <ProfileSection title="Key Policies" fields={POLICIES} columns={1} profile={profile} />
        </div>
        <div>
          <ProfileSection title="Description" fields={DESCRIPTION} columns={1} profile={profile} />
          <BusinessHoursSection profile={profile} />
          <ProfileSection
            title="Service Area & Operations"
            fields={OPERATIONS}
            columns={1}
            profile={profile}
          />
          <ProfileSection title="Social Media" fields={SOCIAL} columns={1} profile={profile} />
          <CompanyTypeAndAssignments profile={profile} detail={detail} />
          <ProfileSection title="Notes" fields={NOTES} columns={1} profile={profile} />
        </div>
      </form>
      {isFilled && <CompanySetupTools profile={profile} isFilled />}
    </>
  )
}

/**
 * Tools that suggest values for the company's profile, based on information that the user already
 * has.
 */
function CompanySetupTools({ profile, isFilled }: { profile: ProfileForm; isFilled: boolean }) {
  // Both tools below merge their suggestions into these current values, so a suggestion replaces
  // only the fields that it names.
  const { values, change } = profile
  // The hours are added as JSON text under `business_hours`. Suggestions use the same name and
  // format: getSuggestedProfileChanges parses `business_hours` and stores the result as `hours`.
  const context = { ...values, business_hours: JSON.stringify(values.hours) }
  return (
    <div className="qv-company-setup-tools">
      <GuidedSetup
        target="company"
        companyId={values.id}
        context={context}
        compact={isFilled}
        onUse={(suggestion) => change(getSuggestedProfileChanges(suggestion.values, values))}
      />
      <GuidedSetup
        target="policies"
        companyId={values.id}
        context={context}
        compact
        onUse={(suggestion) => change(getSuggestedProfileChanges(suggestion.values, values))}
      />
    </div>
  )
}

interface FieldsProps {
  title: string
  /**
   * The inputs appear in this order. Their labels serve as React keys, so a label must not occur
   * twice in one list.
   */
  fields: readonly ProfileField[]
  columns?: 1 | 2
  profile: ProfileForm
  /**
   * Whether this is the first section in the form for a new company. It starts expanded, with the
   * focus in its first field.
   */
  isFirst?: boolean
}

/**
 * On phones the sections can be collapsed, and only the first section of a new company starts
 * open. The index check limits the focus to one input, because several inputs with `autoFocus`
 * would compete for it.
 */
const ProfileSection = ({ title, fields, columns = 2, profile, isFirst = false }: FieldsProps) => (
  <Section title={title} collapsible="phone" initiallyOpen={isFirst}>
    <FieldGrid columns={columns}>
      {fields.map((field, index) => (
        <CompanyProfileField
          key={field.label}
          field={field}
          profile={profile}
          autoFocus={isFirst && index === 0}
        />
      ))}
    </FieldGrid>
  </Section>
)

interface ProfileInputProps {
  field: ProfileField
  profile: ProfileForm
  /**
   * Only single-line text fields use this. If a section's first field were a number, a menu or a
   * multi-line text, nothing would receive the focus.
   */
  autoFocus: boolean
}

function CompanyProfileField({ field, profile, autoFocus }: ProfileInputProps) {
  // Only number fields have a `number` key, so this check tells the two kinds of field apart, for
  // TypeScript as well.
  if ('number' in field) {
    const { number, ...fieldProps } = field
    // `value` and `onChange` are taken out because both are adapted below. The remaining props go
    // to the input unchanged. A stored 0 is shown as an empty field, and a typed 2015.7 is passed
    // on as 2015. Clearing the field passes on null, which `next &&` keeps from becoming 0 in
    // Math.trunc.
    const { value, onChange, ...control } = profile.field(number)
    return (
      <NumberField
        {...fieldProps}
        {...control}
        value={value || null}
        onChange={(next) => onChange(next && Math.trunc(next))}
      />
    )
  }
  // The props that only some kinds of input accept are taken out here and handed over one by one
  // below. What remains, such as the label and the help text, goes to whichever input is chosen.
  const { name, options, defaultOption = '', rows, type, placeholder, wide, ...fieldProps } = field
  const { value, ...control } = profile.field(name)
  const common = { ...fieldProps, ...control, className: wide ? 'qv-field-wide' : undefined }
  // Options take precedence over `rows`. The default is only displayed: an empty status shows
  // "Active", but the form's value stays empty until the user picks an option.
  if (options) return <SelectField {...common} options={options} value={value || defaultOption} />
  if (rows) return <TextAreaField {...common} rows={rows} placeholder={placeholder} value={value} />
  return (
    <TextField
      {...common}
      type={type}
      placeholder={placeholder}
      autoFocus={autoFocus}
      value={value}
    />
  )
}

/**
 * The time zone is a normal form field, while the hours of all days form one object. Changing a
 * day therefore copies the week and that day before applying the change, so a new opening time
 * keeps the closing time and the other days. The menu's `value` comes after the spread props
 * because it must override theirs: an empty time zone shows Pacific Time, which getTimeZoneOptions
 * includes in that case.
 */
function BusinessHoursSection({ profile }: { profile: ProfileForm }) {
  const { hours, timezone } = profile.values
  return (
    <Section title="Business Hours" collapsible="phone">
      <SelectField
        label="Timezone"
        options={getTimeZoneOptions(timezone)}
        {...profile.field('timezone')}
        value={timezone || 'America/Los_Angeles'}
      />
      <BusinessHoursField
        value={hours}
        onChange={(day, change) =>
          profile.change({ hours: { ...hours, [day]: { ...hours[day], ...change } } })
        }
      />
    </Section>
  )
}

function CompanyTypeAndAssignments({ profile, detail }: Pick<TabProps, 'profile' | 'detail'>) {
  const { users_assignable: clients, staff_assignable: staff } = detail
  // Read from the form rather than from the saved company, so the staff list appears as soon as
  // the checkbox is ticked. Unticking it hides the list, but nothing here clears the staff already
  // selected.
  const isInternal = profile.values.is_internal
  return (
    <Section title="Company Type & Assignments" collapsible="phone">
      <CheckboxField label="Use as the primary company" {...profile.field('is_internal')} />
      <PeopleField
        label="Associated Clients"
        empty="No clients available."
        people={clients.map(({ id, name, email }) => ({
          value: id,
          label: formatNameWithNote(name, email),
        }))}
        {...profile.field('users')}
      />
      {isInternal && (
        <PeopleField
          label="Staff & Admins"
          empty="No staff available."
          people={staff.map(({ id, name, role }) => ({
            value: id,
            label: formatNameWithNote(name, replaceUnderscoresWithSpaces(role)),
          }))}
          {...profile.field('staff_users')}
        />
      )}
    </Section>
  )
}

/**
 * The note tells apart people with the same name: "Sam" with the note "admin" becomes "Sam
 * (admin)". With an empty note, only the name is shown, without empty parentheses.
 */
const formatNameWithNote = (name: string, note: string) => (note ? `${name} (${note})` : name)

interface PeopleFieldProps {
  label: string
  /**
   * Shown as help text in place of the checkboxes when there is nobody to choose from.
   */
  empty: string
  people: { value: number; label: string }[]
  /**
   * Ids of the selected people. They correspond to the `value` of the entries in `people`.
   */
  value: number[]
  onChange: (ids: number[]) => void
}

const PeopleField = ({ empty, people, ...field }: PeopleFieldProps) => (
  <CheckboxGroupField
    {...field}
    className="qv-company-people"
    help={people.length === 0 ? empty : undefined}
    options={people}
  />
)
