/*
 * Edits the title and text of an existing note through the shared EditForm and NoteFields, and
 * closes after saving.
 */
import { useForm } from '../../../kit/data/index.ts'
import { EditForm } from '../../../kit/ui/index.ts'
import { NoteFields } from './NoteFields.tsx'
import { isNoteComplete, type NoteText } from './notes.ts'

interface NoteFormProps {
  note: NoteText & { id: number | string }
  onSave: (changed: Partial<NoteText>) => Promise<void>
  onClose: () => void
}

/** Form to edit a project note in the list. */
export function ProjectNoteForm({ note: { title, note }, onSave, onClose }: NoteFormProps) {
  const form = useForm<NoteText>(
    { title, note },
    async (edits, changed) => {
      // The parent gets just the changed fields, while the form gets all edits back as its saved
      // values. If saving fails, the error passes through to the form and the edits aren't
      // returned.
      await onSave(changed)
      return edits
    },
    { onSaved: onClose },
  )
  return (
    <EditForm
      form={form}
      label={`Edit “${title}”`}
      saveLabel={form.saving ? 'Saving…' : 'Save'}
      canSave={isNoteComplete(form.values)}
      onCancel={onClose}
      columns={1}
    >
      <NoteFields form={form} rows={7} fields={{ title: 'editTitle', note: 'editNote' }} />
    </EditForm>
  )
}
