import { useForm } from '../../../kit/data/index.ts'
import { EditForm, TextField } from '../../../kit/ui/index.ts'
import { confirmAppointment, type RequestActivity, type ServiceRequest } from '../requests.ts'
import { NewRequestActivityNotice } from './History.tsx'

interface ConfirmAppointmentProps {
  request: ServiceRequest
  /** Activity on the request that the user has already seen. The form lists any other activity. */
  seenActivity: RequestActivity[]
  onClose: () => void
  onConfirmed: () => void
}

const EMPTY_FORM = { date: '', time: '' }

export function ConfirmAppointmentForm({
  request,
  seenActivity,
  onClose,
  onConfirmed,
}: ConfirmAppointmentProps) {
  const form = useForm(
    EMPTY_FORM,
    async (values) => {
      await confirmAppointment(request.id, values.date, values.time)
      onConfirmed()
      return values
    },
    // `createsRecord` keeps the fields read-only while the appointment is being confirmed.
    { createsRecord: true, onSaved: onClose },
  )
  const { date, time } = form.values
  return (
    <EditForm
      form={form}
      label="Confirm Appointment"
      saveLabel={form.saving ? 'Confirming...' : 'Confirm'}
      canSave={date !== '' && time !== ''}
      onCancel={onClose}
    >
      <h4 className="qv-field-wide">Confirm Appointment</h4>
      <TextField
        label="Appointment date"
        type="date"
        autoFocus
        {...form.field('date')}
        assistantFieldName="confirmDate"
      />
      <TextField
        label="Appointment time"
        type="time"
        {...form.field('time')}
        assistantFieldName="confirmTime"
      />
      <NewRequestActivityNotice activity={request.activity} seenActivity={seenActivity} />
    </EditForm>
  )
}
