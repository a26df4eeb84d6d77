import { useForm } from '../../../kit/data/index.ts'
import { EditForm, TextField } from '../../../kit/ui/index.ts'
import { addCallerAsContact, getCallerNumber, type UnknownCall } from './calls.ts'

interface AddCallerProps {
  call: UnknownCall
  onClose: () => void
  onAdded: () => void
}

const EMPTY_FORM = { name: '' }

/** Adds an unknown caller to the contacts. */
export function AddCallerAsContactForm({ call, onClose, onAdded }: AddCallerProps) {
  const form = useForm(
    EMPTY_FORM,
    async (values) => {
      await addCallerAsContact(call.id, values.name)
      return values
    },
    { createsRecord: true, onSaved: onAdded },
  )
  return (
    <EditForm
      form={form}
      label={`Add ${getCallerNumber(call)} to Contacts`}
      columns={1}
      onCancel={onClose}
    >
      <TextField
        label="Name"
        placeholder="Name (optional)"
        autoFocus
        {...form.field('name')}
        assistantFieldName="promoteName"
      />
    </EditForm>
  )
}
