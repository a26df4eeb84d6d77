/*
 * Fills a form from one person's record and sends the edited values back through `savePerson`. The
 * aliases are a list in the record but a single text in the form, so they are joined when the form
 * is filled and parsed again on saving. The hook `usePeopleEditorForm` supplies the props for
 * `EditForm`, including the form whose `field` function binds each input to a value by its key.
 */
import { EditForm, TextAreaField, TextField } from '../../../kit/ui/index.ts'
import { parseCommaSeparatedNames } from './people.ts'
import { savePerson } from './peopleRequests.ts'
import { EditorHeading } from './EditorHeading.tsx'
import { usePeopleEditorForm, type EditorProps } from './usePeopleEditorForm.ts'

export function PersonEditor({ person, people }: EditorProps) {
  const formProps = usePeopleEditorForm({
    people,
    record: person,
    // `notes` is filled from `context_notes`. The aliases ['Bo', 'Al'] appear as "Bo, Al".
    getFields: (latestPerson) => ({
      display_name: latestPerson.display_name,
      relationship_to_owner: latestPerson.relationship_to_owner,
      aliases: latestPerson.aliases.join(', '),
      notes: latestPerson.context_notes,
    }),
    // `aliases` is taken out of the spread so that the service gets the parsed names, not the
    // typed text. The revision comes from the record passed in.
    save: ({ aliases, ...values }, editedPerson) =>
      savePerson(editedPerson.subject_id, {
        ...values,
        aliases: parseCommaSeparatedNames(aliases),
        revision: editedPerson.revision,
      }),
  })
  const { field } = formProps.form
  return (
    <EditForm {...formProps} label="Edit person">
      <EditorHeading>Edit person</EditorHeading>
      <TextField label="Name" required autoFocus {...field('display_name')} />
      <TextField
        label="Relationship to you"
        placeholder="daughter, wife, neighbor…"
        {...field('relationship_to_owner')}
      />
      <TextField
        className="qv-field-wide"
        label="Aliases or nicknames"
        placeholder="Comma-separated"
        {...field('aliases')}
      />
      <TextAreaField
        className="qv-field-wide"
        label="Notes & context"
        placeholder="Owner of Kestrel Roofing; met through the chamber; prefers text messages…"
        help="Stored as a structured fact and included in Quorvin’s semantic memory, so the context can surface from either the person or details you mention here."
        maxLength={5000}
        {...field('notes')}
      />
    </EditForm>
  )
}
