/*
 * Renders the fields for a new entry according to `kind`, which the caller owns together with the
 * form. Choosing another kind is reported through `onKindChange`, while edits to the fields go
 * into the form. One form serves all kinds, so some of its fields have more than one use: `value`
 * holds the text of a preference as well as the value of a fact that isn't yes/no.
 */
import type { Form } from '../../../kit/data/index.ts'
import {
  CheckboxField,
  EditForm,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { FactValueField } from './FactValueField.tsx'
import { ENTRY_KINDS, type NewEntryKind, type NewEntry } from './newEntry.ts'
import { CATEGORIES, DATE_TYPES, isDateLabelOptional, VALUE_TYPES } from './entryFields.ts'

interface AddEntryFormProps {
  /**
   * Shared by all kinds. Changing `kind` only changes which fields are rendered; nothing here
   * clears the others.
   */
  form: Form<NewEntry>
  kind: NewEntryKind
  /**
   * Not called while the form is saving, so the fields can't be swapped under an entry that is
   * being sent.
   */
  onKindChange: (kind: NewEntryKind) => void
  /**
   * Decided by the caller and handed on to `EditForm`. No check of the required fields takes place
   * here.
   */
  canSave: boolean
  onCancel: () => void
}

/** Form for adding an entry about a person. Its fields depend on the kind of entry. */
export function AddEntryForm({ form, kind, onKindChange, canSave, onCancel }: AddEntryFormProps) {
  // `change` is used directly where one choice affects more than its own field or needs
  // converting. Selecting a date type with an optional label also turns on yearly recurrence.
  // Selecting another type afterwards leaves recurrence as it is, so it stays on until the user
  // unticks it.
  const { values, field, change } = form
  // Custom `onChange` handlers must come after the `field(...)` spread, because the later prop
  // wins. A fact's yes/no answer is kept in `isTrue` and other values as text in `value`, so
  // switching the value type doesn't overwrite either. The categories leave out `preference`,
  // which is a kind of its own.
  return (
    <EditForm
      form={form}
      label="Add entry"
      saveLabel="Save entry"
      canSave={canSave}
      columns={3}
      noValidate
      onCancel={onCancel}
    >
      <SelectField
        label="Save"
        autoFocus
        options={ENTRY_KINDS}
        value={kind}
        readOnly={form.saving}
        // A read-only select only looks disabled, so ignore changes during a save.
        onChange={(next) => {
          if (!form.saving) onKindChange(next)
        }}
        assistantFieldName="addKind"
      />
      <TextField
        label="Who"
        placeholder="Blank means you"
        {...field('subject')}
        assistantFieldName="addSubject"
      />
      {kind !== 'preference' && (
        <TextField
          label={kind === 'relationship' ? 'Relationship' : 'Relationship (optional)'}
          placeholder="wife, student, neighbor…"
          {...field('relationship')}
          assistantFieldName="addRel"
        />
      )}
      {kind === 'date' && (
        <>
          <SelectField
            label="Date type"
            options={DATE_TYPES}
            {...field('date_type')}
            assistantFieldName="addDateType"
            onChange={(type) =>
              change({
                date_type: type,
                ...(isDateLabelOptional(type) && { recurs_annually: true }),
              })
            }
          />
          <TextField
            label="Date"
            type="date"
            required
            {...field('the_date')}
            assistantFieldName="addDate"
          />
          <TextField
            label="Label"
            placeholder="What this date represents"
            required={!isDateLabelOptional(values.date_type)}
            maxLength={200}
            {...field('label')}
            assistantFieldName="addDateLabel"
          />
          <CheckboxField
            label="Recurs every year"
            {...field('recurs_annually')}
            assistantFieldName="addRecurs"
          />
        </>
      )}
      {kind === 'relationship' && (
        <TextAreaField
          className="qv-field-wide"
          label="Details"
          placeholder="Optional context about the relationship"
          {...field('details')}
          assistantFieldName="addDetails"
        />
      )}
      {kind === 'preference' && (
        <TextField
          className="qv-field-wide"
          label="Preference"
          placeholder="Prefers MySQL over migration files"
          required
          {...field('value')}
          assistantFieldName="addValue"
        />
      )}
      {kind === 'fact' && (
        <>
          <SelectField
            label="Category"
            options={CATEGORIES.filter(({ value }) => value !== 'preference')}
            {...field('category')}
            assistantFieldName="addCategory"
          />
          <TextField
            label="Attribute"
            placeholder="favorite_food"
            required
            {...field('attribute_key')}
            assistantFieldName="addAttr"
          />
          <SelectField
            label="Value type"
            options={VALUE_TYPES}
            {...field('value_type')}
            assistantFieldName="addValueType"
          />
          {values.value_type === 'boolean' ? (
            <FactValueField
              type="boolean"
              {...field('isTrue')}
              assistantFieldName="addFlag"
              onChange={(isTrue) => change({ isTrue: isTrue === true })}
            />
          ) : (
            <FactValueField
              type={values.value_type}
              {...field('value')}
              assistantFieldName="addValue"
              onChange={(value) => change({ value: String(value) })}
            />
          )}
        </>
      )}
    </EditForm>
  )
}
