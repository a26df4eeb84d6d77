import { TextAreaField, TextField } from '../../../kit/ui/index.ts'
import { MAX_LENGTH, type NoteText } from './notes.ts'

interface NoteFieldsProps {
  text: NoteText
  rows: number
  /** The names under which the assistant reads them. */
  fields: Record<keyof NoteText, string>
  help?: string
  onChange: (change: Partial<NoteText>) => void
}

export const NoteFields = ({ text, rows, fields, help, onChange }: NoteFieldsProps) => (
  <>
    <TextField
      label="Title"
      ref={focusAtOnce}
      field={fields.title}
      maxLength={MAX_LENGTH.title}
      value={text.title}
      onChange={(title) => onChange({ title })}
    />
    <TextAreaField
      label="Project note"
      field={fields.note}
      help={help}
      rows={rows}
      maxLength={MAX_LENGTH.note}
      value={text.note}
      onChange={(note) => onChange({ note })}
    />
  </>
)

const focusAtOnce = (input: HTMLInputElement | null) => input?.focus()
