import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import { EditForm, TextField } from '../../../kit/ui/index.ts'

interface NameEditorProps {
  label: string
  field: string
  name: string
  onSave: (name: string) => Promise<unknown>
  onClose: () => void
}

/** The name that hours count under, where it stands. */
export function NameEditor({ label, field, name, onSave, onClose }: NameEditorProps) {
  const form = useForm({ name }, async (typed) => {
    await onSave(typed.name.trim())
    onClose()
  })
  usePanelAdapter({ dirty: true })
  return (
    <EditForm
      form={form}
      label={`${label}: ${name}`}
      columns={1}
      canSave={form.values.name.trim() !== ''}
      onCancel={() => {
        form.discard()
        onClose()
      }}
    >
      <TextField label={label} autoFocus {...form.field('name')} field={field} />
    </EditForm>
  )
}
