/*
 * Renders the conditions of a rule as controlled fields that hold no state of their own. Each edit
 * is merged into the current criteria and handed to the parent as a complete object, which comes
 * back as new props. The text fields and the contact picker share the same binding, so they all
 * report changes in the same way.
 */
import { bindFields } from '../../../../kit/data/index.ts'
import {
  Badge,
  Button,
  FieldGrid,
  TextAreaField,
  TextField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { PersonSearch } from '../../preferences/PersonSearch.tsx'
import { findContacts } from '../../preferences/preferences.ts'
import { MailboxSection } from '../MailboxSection.tsx'
import type { EmailRule } from './emailRules.ts'

type Criteria = EmailRule['criteria']

interface EmailRuleCriteriaFieldsProps {
  criteria: Criteria
  readOnly: boolean
  onChange: (criteria: Criteria) => void
}

/** Fields that define to which emails a rule applies. */
export function EmailRuleCriteriaFields({
  criteria,
  readOnly,
  onChange,
}: EmailRuleCriteriaFieldsProps) {
  // The parent replaces its criteria with what it receives, so the untouched conditions must be
  // included. Passing on just the changed part would drop the others.
  const bindCriterion = bindFields(criteria, (changes) => onChange({ ...criteria, ...changes }))
  // The generic parameter ties each name to its own value type, so that the contact gets a handler
  // for numbers and the text fields get theirs for text. Spread the result after the fixed props,
  // as is done below.
  const getFieldProps = <Name extends keyof Criteria>(name: Name) => ({
    ...bindCriterion(name),
    assistantFieldName: `criteria.${name}`,
    readOnly,
  })
  return (
    <MailboxSection
      compact
      icon="mail"
      title="When an email arrives"
      hint="Choose at least one match. All filled conditions must match."
      help="The sender restrictions are optional. Uncertain content matches stay visible. Always Show preferences and Priority Watches protect mail from content-based skipping and filing. Skip changes Quorvin triage only; folder actions change the mailbox."
    >
      <TextAreaField
        label="Match this meaning (optional)"
        rows={4}
        maxLength={2000}
        placeholder="Skip unsolicited website design and SEO pitches, even when the sender and wording change."
        {...getFieldProps('meaning')}
      />
      <TextAreaField
        label="Example email (optional)"
        rows={4}
        maxLength={4000}
        placeholder="Paste an example to illustrate the pattern. The description above defines what to match."
        {...getFieldProps('example')}
      />
      <FieldGrid columns={2}>
        {SENDER_FIELDS.map(({ name, ...fieldProps }) => (
          <TextField key={name} {...fieldProps} maxLength={320} {...getFieldProps(name)} />
        ))}
      </FieldGrid>
      <ContactChoice
        contactId={criteria.contact_id}
        onChange={getFieldProps('contact_id').onChange}
      />
    </MailboxSection>
  )
}

/**
 * The names must stay literal types, which "as const" ensures. Otherwise they would widen to
 * string and getFieldProps would reject them.
 */
const SENDER_FIELDS = [
  {
    name: 'sender',
    label: 'From this email address',
    placeholder: 'dana@whitfield.example',
    inputMode: 'email',
  },
  { name: 'domain', label: 'From this domain', placeholder: 'whitfield.example' },
  {
    name: 'company',
    label: 'From a saved contact’s company',
    placeholder: 'Company name in Contact Manager',
  },
  {
    name: 'topic',
    label: 'Contains this exact phrase',
    placeholder: 'For example: project update',
  },
] as const

/**
 * The id 0 stands for no chosen contact, so clearing the choice reports 0 instead of null.
 */
interface ContactChoiceProps {
  contactId: number
  onChange: (id: number) => void
}

/**
 * Shows that a contact is selected but not which one, because only the id is available here. The
 * search returns its reference in another form, so it is converted to a number before it is
 * stored. The badge and the Clear button depend on an id above 0.
 */
const ContactChoice = ({ contactId, onChange }: ContactChoiceProps) => (
  <div className="qv-mailbox-stack">
    <span className="qv-mailbox-form-label">
      Choose a saved contact <small>(optional)</small>
    </span>
    <PersonSearch
      label="Find a saved contact"
      placeholder="Search by name or email"
      assistantFieldName="contactSearch"
      find={findContacts}
      onPick={({ source_reference_id: id }) => onChange(Number(id))}
    />
    {contactId > 0 && (
      <Toolbar>
        <Badge tone="accent" icon="check">
          Saved contact selected
        </Badge>
        <Button tone="quiet" size="small" onClick={() => onChange(0)}>
          Clear
        </Button>
      </Toolbar>
    )}
  </div>
)
