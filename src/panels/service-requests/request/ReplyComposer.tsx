import { useForm } from '../../../kit/data/index.ts'
import { Chip, Chips, EditForm, TextAreaField } from '../../../kit/ui/index.ts'
import { sendReplyToRequest, type RequestActivity, type ServiceRequest } from '../requests.ts'
import { NewRequestActivityNotice } from './History.tsx'

interface ReplyComposerProps {
  request: ServiceRequest
  /** Activity on the request that the user has already seen. The form lists any other activity. */
  seenActivity: RequestActivity[]
  onClose: () => void
  onSent: () => void
}

const EMPTY = { message: '' }

/** Form for a reply to the customer. It stays open until the reply was sent. */
export function ReplyComposer({ request, seenActivity, onClose, onSent }: ReplyComposerProps) {
  const form = useForm(
    EMPTY,
    async ({ message }) => {
      await sendReplyToRequest(request.id, message)
      onSent()
      return EMPTY
    },
    { createsRecord: true, onSaved: onClose },
  )
  return (
    <EditForm
      form={form}
      label="Send Response"
      saveLabel={form.saving ? 'Sending...' : 'Send'}
      canSave={form.values.message.trim() !== ''}
      columns={1}
      onCancel={onClose}
    >
      <h4>Send Response</h4>
      <Chips>
        <Chip label={request.client_email ? 'Email' : 'Email (no email)'} pressed />
      </Chips>
      <TextAreaField
        label="Response"
        hideLabel
        placeholder="Type your response..."
        rows={3}
        autoFocus
        {...form.field('message')}
        assistantFieldName="localMessage"
      />
      <NewRequestActivityNotice activity={request.activity} seenActivity={seenActivity} />
    </EditForm>
  )
}
