import { useRef, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useForm, useStore } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  Button,
  CheckboxField,
  EditForm,
  HelpTrigger,
  SelectField,
  TextAreaField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import {
  addPersonEntry,
  CATEGORIES,
  getDateLabelError,
  DATE_TYPES,
  isDateLabelOptional,
  VALUE_TYPES,
  type MyFactsPerson,
} from './people.ts'
import {
  getNewEntryRequestBody,
  ENTRY_KINDS,
  NEW_ENTRY,
  type EntryToAdd,
  type NewEntry,
} from './newEntry.ts'
import type { People } from './usePeopleKnownToAssistant.ts'
import { FactValueField } from './FactValueField.tsx'

interface AddEntryProps {
  people: People
  allPeople: readonly MyFactsPerson[]
}

/**
 * Controls above the list of people: a form for adding an entry, and buttons that expand or
 * collapse all people.
 */
export function PeopleToolbar({ people, allPeople }: AddEntryProps) {
  const [isOpen, setOpen] = useState(false)
  const [kind, setKind] = useState<EntryToAdd>('date')
  const keptInput = useRef<Partial<NewEntry>>({})
  const isEditing = useStore(people.view, ({ editor }) => editor !== null)
  const areAllOpen = useStore(people.view, ({ expanded }) =>
    allPeople.every(({ subject_id: id }) => expanded.has(id)),
  )
  const form = useForm(
    NEW_ENTRY,
    async (values) => {
      await people.saveAndReload(() => addPersonEntry(getNewEntryRequestBody(kind, values)))
      // Discard the kept input. The user may have closed the form during the save, and it should be
      // empty the next time.
      keptInput.current = {}
      return { ...NEW_ENTRY, date_type: values.date_type }
    },
    {
      createsRecord: true,
      onSaved: () => setOpen(false),
      checks: kind === 'date' ? { label: getDateLabelError } : {},
    },
  )
  const { values, field, change } = form
  usePanelAdapter({ view: `people_dates${isEditing ? ':edit' : isOpen ? ':add' : ''}` })

  /**
   * Opens or closes the form. Closing it keeps the input for the next time, so the user isn't asked
   * about unsaved changes.
   */
  const toggleNewEntryForm = () =>
    people.leaveEditor(() => {
      if (isOpen) {
        keptInput.current = values
        form.discard()
      } else {
        change(keptInput.current)
        keptInput.current = {}
      }
      setOpen(!isOpen)
    })

  return (
    <div>
      <Toolbar>
        <Button size="small" icon={isOpen ? undefined : 'add'} onClick={toggleNewEntryForm}>
          {isOpen ? 'Cancel' : 'Add entry'}
        </Button>
        {allPeople.length > 0 && (
          <Button
            tone="quiet"
            size="small"
            onClick={() =>
              areAllOpen
                ? people.collapseAll()
                : people.expand(allPeople.map(({ subject_id: id }) => id))
            }
          >
            {areAllOpen ? 'Collapse all' : 'Expand all'}
          </Button>
        )}
        <HelpTrigger variant="assistant-help" title="People & Dates">
          <p>
            Actionable facts are organized by person rather than stored as disconnected memory
            fragments.
          </p>
          <p>
            Chat can suggest new entries, but ambiguous pronouns and conflicting identities are
            rejected before storage. Use Merge duplicate when two cards are the same person.
          </p>
        </HelpTrigger>
      </Toolbar>
      <AnimatedCollapse open={isOpen}>
        <EditForm
          form={form}
          label="Add entry"
          saveLabel="Save entry"
          canSave={form.saving || !people.isWriting}
          columns={3}
          noValidate
          onCancel={toggleNewEntryForm}
        >
          <SelectField
            label="Save"
            autoFocus
            options={ENTRY_KINDS}
            value={kind}
            readOnly={form.saving}
            onChange={(next) => {
              if (!form.saving) setKind(next)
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
      </AnimatedCollapse>
    </div>
  )
}
