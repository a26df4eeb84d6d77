/*
 * Forms for changing a relationship, a fact or a date of a person. Each editor passes
 * `usePeopleEditorForm` the person and the entry as one record, from which `getFields` fills the
 * form. On saving, `saveEntry` gets the form values together with the id and revision of the entry
 * that `save` receives. The editors for facts and dates also share the inputs for the person and
 * their relationship to the user.
 */
import type { Form } from '../../../kit/data/index.ts'
import {
  CheckboxField,
  EditForm,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import {
  CATEGORIES,
  getDateLabelError,
  DATE_TYPES,
  isDateLabelOptional,
  VALUE_TYPES,
  convertValueToFactType,
} from './entryFields.ts'
import type { DateEntry, FactEntry, MyFactsPerson, RelationshipEntry } from './people.ts'
import { saveEntry } from './peopleRequests.ts'
import { FactValueField } from './FactValueField.tsx'
import { EditorHeading } from './EditorHeading.tsx'
import { usePeopleEditorForm, type EditorProps } from './usePeopleEditorForm.ts'

/**
 * Returns the form values for the person that an entry is about. The field `subject` contains their
 * name, or nothing if it is the user.
 */
const getSubjectAndRelationship = ({
  is_self: isSelf,
  display_name,
  relationship_to_owner,
}: MyFactsPerson) => ({
  subject: isSelf ? '' : display_name,
  relationship: isSelf ? '' : relationship_to_owner,
})

/**
 * Needs a form with at least these two values, so the larger forms for facts and dates can both be
 * passed.
 */
function PersonAndRelationshipFields({
  form,
}: {
  form: Form<{ subject: string; relationship: string }>
}) {
  return (
    <>
      <TextField label="Who" placeholder="Blank means you" autoFocus {...form.field('subject')} />
      <TextField
        label="Relationship to you"
        placeholder="Optional; updates the person record"
        help="This relationship applies to the person, not only this entry."
        {...form.field('relationship')}
      />
    </>
  )
}

/**
 * `personAndEntry` collects all props except `people` and serves as the edited record.
 */
export function RelationshipEditor({
  people,
  ...personAndEntry
}: EditorProps & { entry: RelationshipEntry }) {
  const formProps = usePeopleEditorForm({
    people,
    record: personAndEntry,
    // The name is filled in even for the user, because "Who" is required in this form. The
    // fallback to `attribute_key` keeps the required relationship from starting out empty when
    // only the key is stored.
    getFields: ({ person, entry }) => ({
      subject: person.display_name,
      related_to: entry.anchor_subject_name,
      relationship: entry.relationship || entry.attribute_key,
      details: entry.details,
    }),
    // The service stores relationships as facts.
    save: (values, { entry }) =>
      saveEntry('fact', entry.id, { ...values, revision: entry.revision }),
  })
  const { form } = formProps
  return (
    <EditForm {...formProps} label="Edit relationship" columns={3}>
      <EditorHeading>Edit relationship</EditorHeading>
      <TextField label="Who" required autoFocus {...form.field('subject')} />
      <TextField label="Related to" placeholder="Blank means you" {...form.field('related_to')} />
      <TextField label="Relationship" required {...form.field('relationship')} />
      <TextAreaField className="qv-field-wide" label="Details" {...form.field('details')} />
    </EditForm>
  )
}

export function PersonFactEditor({
  people,
  ...personAndEntry
}: EditorProps & { entry: FactEntry }) {
  const formProps = usePeopleEditorForm({
    people,
    record: personAndEntry,
    // The type of the value is reduced to those handled here: 'number' stays, while an unknown
    // type such as 'list' becomes 'text'. The raw `value` is edited, not the text displayed in the
    // row.
    getFields: ({ person, entry }) => ({
      ...getSubjectAndRelationship(person),
      category: entry.category || 'attribute',
      attribute_key: entry.attribute_key,
      value_type: ['boolean', 'number'].includes(entry.value_type) ? entry.value_type : 'text',
      value: entry.value,
    }),
    // The conversion follows the type selected in the form, so changing a fact from text to number
    // also changes how its value is sent. It has to come after the spread, which contains the
    // unconverted value.
    save: (values, { entry }) =>
      saveEntry('fact', entry.id, {
        ...values,
        value: convertValueToFactType(values.value_type, values.value),
        revision: entry.revision,
      }),
  })
  const { form } = formProps
  return (
    <EditForm {...formProps} label="Edit fact">
      <EditorHeading>Edit fact</EditorHeading>
      <PersonAndRelationshipFields form={form} />
      <SelectField label="Category" options={CATEGORIES} {...form.field('category')} />
      <TextField label="Attribute" required {...form.field('attribute_key')} />
      <SelectField label="Value type" options={VALUE_TYPES} {...form.field('value_type')} />
      <FactValueField type={form.values.value_type} {...form.field('value')} />
    </EditForm>
  )
}

/**
 * Reminders aren't among the values of this form, so saving sends nothing about them.
 */
export function PersonDateEditor({
  people,
  ...personAndEntry
}: EditorProps & { entry: DateEntry }) {
  const formProps = usePeopleEditorForm({
    people,
    record: personAndEntry,
    // An entry without a type starts as 'birthday'. The date is cut to its first ten characters,
    // as a date input would show nothing for "2024-05-17T00:00:00".
    getFields: ({ person, entry }) => ({
      ...getSubjectAndRelationship(person),
      date_type: entry.date_type || 'birthday',
      the_date: entry.the_date.slice(0, 10),
      recurs_annually: entry.recurs_annually,
      label: entry.label,
    }),
    // The revision is that of the entry. The person's own revision isn't sent, even though the
    // form can change their relationship.
    save: (values, { entry }) =>
      saveEntry('date', entry.id, { ...values, revision: entry.revision }),
    checks: { label: getDateLabelError },
  })
  const { form } = formProps
  return (
    <EditForm {...formProps} label="Edit date">
      <EditorHeading>Edit date</EditorHeading>
      <PersonAndRelationshipFields form={form} />
      <SelectField label="Date type" options={DATE_TYPES} {...form.field('date_type')} />
      <TextField label="Date" type="date" required {...form.field('the_date')} />
      <TextField
        label="Label"
        required={!isDateLabelOptional(form.values.date_type)}
        maxLength={200}
        {...form.field('label')}
      />
      <CheckboxField label="Recurs every year" {...form.field('recurs_annually')} />
    </EditForm>
  )
}
