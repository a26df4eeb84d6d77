/*
 * Renders an edit form for one note, with Cancel and Save buttons. The form state from useForm
 * holds the typed text, hands it to onSave and drives the error notice and the button states.
 */
import { useForm } from '../../../kit/data/index.ts'
import { Button, FieldGrid, Notice } from '../../../kit/ui/index.ts'
import { NoteFields } from './NoteFields.tsx'
import { isComplete, type NoteText } from './notes.ts'

interface NoteFormProps {
  note: NoteText
  /**
   * Receives both fields, whether or not they were changed.
   */
  onSave: (typed: NoteText) => Promise<void>
  onCancel: () => void
}

/** A note of the list while it is being changed. */
export function NoteForm({ note: { title, note }, onSave, onCancel }: NoteFormProps) {
  // Copies just the two editable fields, so that other properties of a larger record don't end up
  // in the form's values.
  const form = useForm<NoteText>({ title, note }, onSave)
  return (
    <form
      className="qv-project-note-form qv-shape-container"
      aria-label={`Edit “${title}”`}
      onSubmit={form.submit}
    >
      <FieldGrid>
        <NoteFields
          text={form.values}
          rows={7}
          fields={{ title: 'editTitle', note: 'editNote' }}
          onChange={form.change}
        />
      </FieldGrid>
      {form.error && <Notice tone="error">{form.error}</Notice>}
      <footer>
        <Button disabled={form.saving} onClick={onCancel}>
          Cancel
        </Button>
        <Button type="submit" tone="primary" busy={form.saving} disabled={!isComplete(form.values)}>
          {form.saving ? 'Saving…' : 'Save'}
        </Button>
      </footer>
    </form>
  )
}
