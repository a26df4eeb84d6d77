import { Button, SelectMenu } from '../../../kit/ui/index.ts'
import { isRequestClosed, type ServiceRequest } from '../requests.ts'

/** Forms that can be opened below a request. */
export type RequestForm = 'confirm' | 'reply'

interface RequestActionsProps {
  request: ServiceRequest
  /**
   * Whether the request is being archived. Forms can't be opened then, because their input would be
   * lost.
   */
  isArchiving: boolean
  onOpenForm: (form: RequestForm) => void
  onChange: (field: 'status' | 'priority', value: string) => void
}

/** Buttons and menus to answer a request, or to change its status and priority. */
export function RequestActions(props: RequestActionsProps) {
  const { request, isArchiving, onOpenForm, onChange } = props
  const isAppointment = request.request_type === 'appointment'
  return (
    <div className="qv-request-actions" role="group" aria-label="Actions">
      {isRequestClosed(request) ? (
        <Button onClick={() => onChange('status', 'requested')}>Reopen</Button>
      ) : (
        <>
          {isAppointment && request.status === 'requested' && (
            <Button
              tone="primary"
              icon="calendar"
              disabled={isArchiving}
              onClick={() => onOpenForm('confirm')}
            >
              Confirm
            </Button>
          )}
          <Button
            tone={isAppointment ? 'secondary' : 'primary'}
            icon="mail"
            disabled={isArchiving}
            onClick={() => onOpenForm('reply')}
          >
            Respond
          </Button>
          {/* These menus have no value: each choice is an action. The assistant knows both of them as
              "Field". */}
          <SelectMenu
            hideLabel
            label="Change Status"
            assistantFieldName="Field"
            value=""
            options={[STATUS_PLACEHOLDER, ...STATUSES, ...(isAppointment ? NO_SHOW : [])]}
            onChange={(status) => onChange('status', status)}
          />
          <SelectMenu
            hideLabel
            label="Priority"
            assistantFieldName="Field"
            value=""
            options={[PRIORITY_PLACEHOLDER, ...PRIORITIES]}
            onChange={(priority) => onChange('priority', priority)}
          />
        </>
      )}
    </div>
  )
}

const STATUS_PLACEHOLDER = { value: '', label: 'Change Status', disabled: true }
const PRIORITY_PLACEHOLDER = { value: '', label: 'Priority', disabled: true }

const STATUSES = [
  { value: 'in_progress', label: 'In Progress' },
  { value: 'waiting', label: 'Waiting' },
  { value: 'resolved', label: 'Resolved' },
  { value: 'completed', label: 'Completed' },
  { value: 'cancelled', label: 'Cancelled' },
]
const NO_SHOW = [{ value: 'no_show', label: 'No Show' }]

const PRIORITIES = [
  { value: 'low', label: 'Low' },
  { value: 'normal', label: 'Normal' },
  { value: 'high', label: 'High' },
  { value: 'urgent', label: 'Urgent' },
]
