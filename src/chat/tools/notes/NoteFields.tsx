/*
 * Renders the title and text inputs shared by the note forms, with length limits from
 * MAX_NOTE_LENGTHS, and binds them to the given form.
 */
import type { Form } from '../../../kit/data/index.ts'
import { TextAreaField, TextField } from '../../../kit/ui/index.ts'
import { MAX_NOTE_LENGTHS, type NoteText } from './notes.ts'

interface NoteFieldsProps {
  form: Form<NoteText>
  rows: number
  /** Names by which the assistant refers to the fields. */
  fields: Record<keyof NoteText, string>
  help?: string
}

export const NoteFields = ({ form, rows, fields, help }: NoteFieldsProps) => (
  <>
    <TextField
      label="Title"
      ref={focusOnMount}
      maxLength={MAX_NOTE_LENGTHS.title}
      {...form.field('title')}
      assistantFieldName={fields.title}
    />
    <TextAreaField
      label="Project note"
      help={help}
      rows={rows}
      maxLength={MAX_NOTE_LENGTHS.note}
      {...form.field('note')}
      assistantFieldName={fields.note}
    />
  </>
)

/**
 * Defined outside the component so that its identity stays the same. React would call a new
 * function after each render, which would pull the focus back to the title during typing.
 */
const focusOnMount = (input: HTMLInputElement | null) => input?.focus()
