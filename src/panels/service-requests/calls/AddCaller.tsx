import { useForm } from '../../../kit/data/index.ts'
import { EditForm, TextField } from '../../../kit/ui/index.ts'
import { addCaller, callerNumber, type UnknownCall } from './calls.ts'

interface AddCallerProps {
  call: UnknownCall
  onClose: () => void
  onAdded: () => void
}

const NO_NAME = { name: '' }

/** Adds an unknown caller to the contacts. */
export function AddCaller({ call, onClose, onAdded }: AddCallerProps) {
  const form = useForm(
    NO_NAME,
    async (typed) => {
      await addCaller(call.id, typed.name)
      return typed
    },
    { adds: true, onSaved: onAdded },
  )
  return (
    <EditForm
      form={form}
      label={`Add ${callerNumber(call)} to Contacts`}
      columns={1}
      onCancel={onClose}
    >
      <TextField
        label="Name"
        placeholder="Name (optional)"
        autoFocus
        {...form.field('name')}
        field="promoteName"
      />
    </EditForm>
  )
}
