import { usePanelAdapter } from '../../context/usePanelAdapter.ts'
import { useForm } from '../../data/useForm.ts'
import { EditForm } from './EditForm.tsx'
import { TextField } from './TextField.tsx'

interface RenameFormProps {
  /** Label of the field, such as "List name". */
  label: string
  name: string
  /** Called with the trimmed name if it has changed. */
  onSave: (name: string) => unknown
  onClose: () => void
  maxLength?: number
  /** Name by which the assistant identifies this field when it reads the panel. */
  assistantFieldName?: string
}

/**
 * A form that renames a record in place in its list. Render it directly inside the record's `li`.
 */
export function RenameForm(props: RenameFormProps) {
  const { label, name, onSave, onClose, maxLength, assistantFieldName } = props
  const form = useForm(
    { name },
    async (values, _changed, saved) => {
      const next = values.name.trim()
      if (next !== saved.name) await onSave(next)
      return values
    },
    { onSaved: onClose },
  )
  // Don't refresh the panel while the form is open, because its record could move or disappear.
  usePanelAdapter({ dirty: true })
  const isEmpty = form.values.name.trim() === ''
  const input = form.field('name')
  return (
    <EditForm
      form={form}
      label={`${label}: ${name}`}
      columns={1}
      canSave={!isEmpty}
      onCancel={onClose}
    >
      <TextField
        label={label}
        autoFocus
        maxLength={maxLength}
        {...input}
        assistantFieldName={assistantFieldName}
        error={isEmpty ? 'Name cannot be empty' : input.error}
      />
    </EditForm>
  )
}
