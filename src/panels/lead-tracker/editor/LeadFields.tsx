import { useMemo, type ReactNode } from 'react'
import type { Form } from '../../../kit/data/index.ts'
import {
  FieldGrid,
  NumberField,
  Section,
  SelectField,
  TextAreaField,
  TextField,
  useIsPhone,
} from '../../../kit/ui/index.ts'
import { LEAD_STAGES } from '../leads.ts'
import type { LeadDraft } from '../leadDraft.ts'

interface LeadFieldsProps {
  form: Form<LeadDraft>
  isNew: boolean
  disabled: boolean
  /** The people that a lead can be assigned to, if several people share the tracker. */
  salespeople?: readonly { id: number; name: string }[]
}

interface FieldKind {
  label: string
  type?: 'email' | 'date' | 'money' | 'text' | 'long'
  wide?: boolean
}

/** The input fields for a lead, in the order in which wide screens display them. */
const FIELDS = {
  title: { label: 'Lead title', wide: true },
  company: { label: 'Company' },
  contact_name: { label: 'Contact name' },
  email: { label: 'Email', type: 'email' },
  phone: { label: 'Phone' },
  budget: { label: 'Budget', type: 'money' },
  deal_value: { label: 'Deal value', type: 'money' },
  expected_close: { label: 'Expected close date', type: 'date' },
  closed_at: { label: 'Actual close date', type: 'date' },
  lost_reason: { label: 'Lost reason' },
  currency: { label: 'Currency' },
  requirement: { label: 'What they need', type: 'long', wide: true },
  next_action: { label: 'Next action', wide: true },
  notes: { label: 'Notes', type: 'long', wide: true },
} satisfies Partial<Record<keyof LeadDraft, FieldKind>>

type Name = keyof typeof FIELDS

/** On phones, the input fields for a lead are displayed in these collapsible sections. */
const SECTIONS: {
  title: string
  initiallyOpen: boolean
  names: Name[]
  hasAssignmentAndStage?: true
}[] = [
  { title: 'Opportunity', initiallyOpen: true, names: ['title', 'requirement', 'next_action'] },
  {
    title: 'Contact & company',
    initiallyOpen: false,
    names: ['company', 'contact_name', 'email', 'phone'],
  },
  { title: 'Budget & notes', initiallyOpen: false, names: ['budget', 'currency', 'notes'] },
  {
    title: 'Stage & follow-up',
    initiallyOpen: true,
    names: ['deal_value', 'expected_close', 'closed_at', 'lost_reason'],
    hasAssignmentAndStage: true,
  },
]

/** The type of the values is `string`, like that of the form's `stage`. */
const STAGES: readonly { value: string; label: string }[] = LEAD_STAGES

export function LeadFields({ form, isNew, disabled, salespeople }: LeadFieldsProps) {
  const isPhone = useIsPhone()
  const assignments = useMemo(
    () => [
      { value: '', label: isNew ? 'Me (on creation)' : 'Keep current assignment' },
      ...(salespeople ?? []).map(({ id, name }) => ({ value: String(id), label: name })),
    ],
    [salespeople, isNew],
  )
  const renderLeadFields = (names: readonly Name[]) =>
    names.map((name) => (
      <LeadField key={name} form={form} name={name} autoFocus={isNew && name === 'title'} />
    ))
  const assignmentAndStageFields = (
    <>
      {salespeople && (
        <SelectField
          label="Quorvin assignment"
          options={assignments}
          {...form.field('assigned_user_id')}
        />
      )}
      <SelectField label="Sales stage" options={STAGES} {...form.field('stage')} />
      <TextField
        label="Follow up (your device time)"
        type="datetime-local"
        {...form.field('follow_up_at')}
      />
    </>
  )
  const renderFieldGrid = (fields: ReactNode) => (
    <fieldset disabled={disabled}>
      <FieldGrid columns={2}>{fields}</FieldGrid>
    </fieldset>
  )
  if (!isPhone)
    return renderFieldGrid(
      <>
        {renderLeadFields(Object.keys(FIELDS) as Name[])}
        {assignmentAndStageFields}
      </>,
    )
  return SECTIONS.map(({ title, initiallyOpen, names, hasAssignmentAndStage }) => (
    <Section
      key={title}
      title={title}
      isCollapsedOnPhone
      toolGroup="people"
      initiallyOpen={initiallyOpen}
    >
      {renderFieldGrid(
        <>
          {renderLeadFields(names)}
          {hasAssignmentAndStage && assignmentAndStageFields}
        </>,
      )}
    </Section>
  ))
}

interface LeadFieldProps extends Pick<LeadFieldsProps, 'form'> {
  name: Name
  autoFocus: boolean
}

function LeadField({ form, name, autoFocus }: LeadFieldProps) {
  const { label, type = 'text', wide }: FieldKind = FIELDS[name]
  const field = {
    label,
    className: wide ? 'qv-field-wide' : undefined,
    autoFocus,
    ...form.field(name),
  }
  if (type === 'long') return <TextAreaField {...field} />
  if (type === 'money') return <NumberField isTextValue {...field} min={0} step={0.01} />
  const inputMode = name === 'phone' ? 'tel' : undefined
  return <TextField {...field} type={type} inputMode={inputMode} required={name === 'title'} />
}
