/*
 * Forms for editing a person and their entries, and for merging two person records. Each editor
 * gives `usePeopleEditorForm` a record, a function that turns it into form values and a function
 * that saves them. The hook runs the save through `people.saveAndReload` and returns the form
 * along with props for `EditForm`. Entry editors use a person and an entry together as their
 * record, because their fields come from both, but they send only the revision of the entry.
 */
import { type Checks, type Form, useVersionedForm } from '../../../kit/data/index.ts'
import {
  CheckboxField,
  confirmAction,
  EditForm,
  HintText,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import {
  CATEGORIES,
  getDateLabelError,
  DATE_TYPES,
  isDateLabelOptional,
  mergePeople,
  saveEntry,
  savePerson,
  parseCommaSeparatedNames,
  VALUE_TYPES,
  convertValueToFactType,
  type DateEntry,
  type FactEntry,
  type MyFactsPerson,
  type RelationshipEntry,
} from './people.ts'
import { FactValueField } from './FactValueField.tsx'
import type { People } from './usePeopleKnownToAssistant.ts'

interface EditorProps {
  person: MyFactsPerson
  people: People
}

/**
 * Form state for an editor. Saving closes the editor and reloads the list. `save` also gets the
 * record that the user has edited, so that the service can detect changes by others.
 */
function usePeopleEditorForm<EditedRecord, Values extends object>(
  people: People,
  latest: EditedRecord,
  getFields: (record: EditedRecord) => Values,
  save: (values: Values, record: EditedRecord) => Promise<unknown>,
  options: { createsRecord?: boolean; checks?: Checks<NoInfer<Values>> } = {},
) {
  // `original` is the record behind the edited values, so its revision is the one to send, not
  // that of `latest`. The type of `options` has no `onSaved`, so spreading it last can't replace
  // the closing of the editor.
  const { form } = useVersionedForm(
    latest,
    getFields,
    (values, original) => people.saveAndReload(() => save(values, original)),
    { onSaved: people.closeEditor, ...options },
  )
  // `isWriting` is also set by this form's own save. Checking `form.saving` first keeps `canSave`
  // true during that save, while a write from elsewhere makes it false.
  return {
    form,
    formProps: {
      form,
      saveLabel: 'Save all changes',
      canSave: form.saving || !people.isWriting,
      noValidate: true,
      onCancel: people.closeEditor,
    },
  }
}

const EditorHeading = ({ children }: { children: string }) => (
  <h4 className="qv-profile-heading qv-field-wide">{children}</h4>
)

/**
 * The alias list becomes one text, such as "Bo, Al", and is parsed back into names on saving. The
 * id and revision come from the edited record, since the form has no fields for them.
 */
export function PersonEditor({ person, people }: EditorProps) {
  const { form, formProps } = usePeopleEditorForm(
    people,
    person,
    (latestPerson) => ({
      display_name: latestPerson.display_name,
      relationship_to_owner: latestPerson.relationship_to_owner,
      aliases: latestPerson.aliases.join(', '),
      notes: latestPerson.context_notes,
    }),
    ({ aliases, ...values }, { subject_id: id, revision }) =>
      savePerson(id, { ...values, aliases: parseCommaSeparatedNames(aliases), revision }),
  )
  return (
    <EditForm {...formProps} label="Edit person">
      <EditorHeading>Edit person</EditorHeading>
      <TextField label="Name" required autoFocus {...form.field('display_name')} />
      <TextField
        label="Relationship to you"
        placeholder="daughter, wife, neighbor…"
        {...form.field('relationship_to_owner')}
      />
      <TextField
        className="qv-field-wide"
        label="Aliases or nicknames"
        placeholder="Comma-separated"
        {...form.field('aliases')}
      />
      <TextAreaField
        className="qv-field-wide"
        label="Notes & context"
        placeholder="Owner of Kestrel Roofing; met through the chamber; prefers text messages…"
        help="Stored as a structured fact and included in Quorvin’s semantic memory, so the context can surface from either the person or details you mention here."
        maxLength={5000}
        {...form.field('notes')}
      />
    </EditForm>
  )
}

/**
 * Merges the person whose card is open into another one. `person` is the duplicate that goes away,
 * and the person chosen as `target` is kept.
 */
export function MergePersonEditor({
  person,
  people,
  allPeople,
}: EditorProps & { allPeople: readonly MyFactsPerson[] }) {
  // Compares by reference, so `person` must be the same object as in `allPeople`. A copy would be
  // offered as a target for its own merge.
  const otherPeople = allPeople.filter((other) => other !== person)
  const { form, formProps } = usePeopleEditorForm(
    people,
    person,
    () => ({ target: 0 }),
    async ({ target }, duplicate) => {
      // The target is looked up again when saving, because the list may have changed since it was
      // chosen. If it is gone, the error is thrown before any request to merge.
      const keptPerson = otherPeople.find(({ subject_id: id }) => id === target)
      if (!keptPerson) throw new Error('Choose the person record Quorvin should keep.')
      await mergePeople(duplicate, keptPerson)
      // Runs only after the merge has succeeded, so a failed merge leaves the expanded rows as
      // they were.
      people.expand([keptPerson.subject_id])
    },
    { createsRecord: true },
  )
  const confirmAndMergePeople = async () => {
    // Submitting again during a save would otherwise ask the question a second time.
    if (form.saving) return false
    const name = otherPeople.find(({ subject_id: id }) => id === form.values.target)?.display_name
    // If the selected person was deleted in the meantime, submit the form anyway, which shows an
    // error.
    if (name === undefined) return form.submit()
    const question = `Merge ${person.display_name} into ${name}? ${name} will be kept and the other name will become an alias.`
    return confirmAction(question) && form.submit()
  }
  // 0 is the value of the option "Choose a person…" and the initial value, so it means that nobody
  // is chosen.
  const isChosen = form.values.target !== 0
  return (
    <EditForm
      {...formProps}
      form={{
        ...form,
        // Replaces `submit` in a copy of the form, so that submitting `EditForm` leads to the
        // question first. This must come after `formProps`, which contains the original form. The
        // event isn't passed on to `form.submit`, so the browser's own submission has to be
        // prevented here.
        submit(event) {
          event?.preventDefault()
          return confirmAndMergePeople()
        },
      }}
      label="Merge duplicate person"
      saveLabel="Merge records"
      canSave={isChosen && formProps.canSave}
      columns={1}
    >
      <EditorHeading>Merge duplicate person</EditorHeading>
      <HintText>
        Choose the identity to keep. Quorvin will move this record’s facts, relationships, dates,
        reminders, and memory links to it. Exact duplicate facts are consolidated; conflicts stop
        the merge without making partial changes.
      </HintText>
      <SelectField
        label="Keep this person"
        required
        autoFocus
        help={
          isChosen &&
          'The selected person remains the primary record. This card’s valid name and nicknames become aliases so future mentions resolve to the kept identity.'
        }
        {...form.field('target')}
        options={[{ value: 0, label: 'Choose a person…' }, ...otherPeople.map(toPersonOption)]}
      />
    </EditForm>
  )
}

/**
 * The suffix tells apart people with the same name: "Ann (You)" for the user, "Ann — neighbor" for
 * someone with a relationship, and just "Ann" without one.
 */
const toPersonOption = (person: MyFactsPerson) => {
  const { subject_id: value, display_name: name, relationship_to_owner: relationship } = person
  const suffix = person.is_self ? ' (You)' : relationship && ` — ${relationship}`
  return { value, label: `${name}${suffix || ''}` }
}

/**
 * Returns the form values for the person that an entry is about. An empty `subject` stands for the
 * user.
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
 * Used by the editors for facts and dates. The keys match those returned by
 * `getSubjectAndRelationship`, and the form may have other fields as well.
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
 * Unlike the editors for facts and dates, this one requires "Who" and so fills in the name even
 * for the user. If `relationship` is empty, the attribute key is offered as it is stored. The
 * entry is saved with the kind 'fact'.
 */
export function RelationshipEditor({
  person,
  people,
  entry,
}: EditorProps & { entry: RelationshipEntry }) {
  const { form, formProps } = usePeopleEditorForm(
    people,
    { person, entry },
    (latest) => ({
      subject: latest.person.display_name,
      related_to: latest.entry.anchor_subject_name,
      relationship: latest.entry.relationship || latest.entry.attribute_key,
      details: latest.entry.details,
    }),
    (values, { entry: { id, revision } }) => saveEntry('fact', id, { ...values, revision }),
  )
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

/**
 * Only 'boolean' and 'number' are kept as value types. Any other type is edited, and then saved,
 * as 'text'. The value is converted by the type chosen in the form, which can differ from the type
 * that the entry had.
 */
export function PersonFactEditor({ person, people, entry }: EditorProps & { entry: FactEntry }) {
  const { form, formProps } = usePeopleEditorForm(
    people,
    { person, entry },
    ({ person: subject, entry: fact }) => ({
      ...getSubjectAndRelationship(subject),
      category: fact.category || 'attribute',
      attribute_key: fact.attribute_key,
      value_type: ['boolean', 'number'].includes(fact.value_type) ? fact.value_type : 'text',
      value: fact.value,
    }),
    (values, { entry: { id, revision } }) =>
      saveEntry('fact', id, {
        ...values,
        value: convertValueToFactType(values.value_type, values.value),
        revision,
      }),
  )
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
 * A date input accepts only the form YYYY-MM-DD, so "2024-05-17T00:00:00" is cut to "2024-05-17".
 * Whether the label is marked as required follows the date type currently chosen, not the stored
 * one.
 */
export function PersonDateEditor({ person, people, entry }: EditorProps & { entry: DateEntry }) {
  const { form, formProps } = usePeopleEditorForm(
    people,
    { person, entry },
    ({ person: subject, entry: date }) => ({
      ...getSubjectAndRelationship(subject),
      date_type: date.date_type || 'birthday',
      the_date: date.the_date.slice(0, 10),
      recurs_annually: date.recurs_annually,
      label: date.label,
    }),
    (values, { entry: { id, revision } }) => saveEntry('date', id, { ...values, revision }),
    { checks: { label: getDateLabelError } },
  )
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
