import { TextAreaField, TextField } from '../../../kit/ui/index.ts'
import { LONGEST, type NoteText } from './notes.ts'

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
      maxLength={LONGEST.title}
      value={text.title}
      onChange={(title) => onChange({ title })}
    />
    <TextAreaField
      label="Project note"
      field={fields.note}
      help={help}
      rows={rows}
      maxLength={LONGEST.note}
      value={text.note}
      onChange={(note) => onChange({ note })}
    />
  </>
)

const focusAtOnce = (input: HTMLInputElement | null) => input?.focus()
