import type { Action } from '../../../kit/data/index.ts'
import { Button } from '../../../kit/ui/index.ts'
import { isRequestClosed, type MarkAction, type ServiceRequest } from '../requests.ts'

interface InboxActionsProps {
  request: ServiceRequest
  action: Action
  /** Whether the user is replying or confirming an appointment. Archiving would close the form. */
  isFormOpen: boolean
  onMark: (markAction: MarkAction) => void
}

/** Buttons that mark a request as read or spam, or archive it. */
export function InboxActions({ request, action, isFormOpen, onMark }: InboxActionsProps) {
  return (
    <div className="qv-request-actions" role="group" aria-label="Inbox">
      <Button
        tone="quiet"
        size="small"
        disabled={action.busy}
        onClick={() => onMark(request.read_at ? 'mark-unread' : 'mark-read')}
      >
        {request.read_at ? 'Mark unread' : 'Mark read'}
      </Button>
      <Button
        tone="quiet"
        size="small"
        disabled={action.busy}
        onClick={() => onMark(request.is_spam ? 'unmark-spam' : 'mark-spam')}
      >
        {request.is_spam ? 'Not spam · allow sender' : 'Mark spam'}
      </Button>
      {!isRequestClosed(request) && !isFormOpen && (
        <Button
          tone="quiet"
          size="small"
          busy={action.isBusy('archive')}
          onClick={() => onMark('archive')}
        >
          Archive
        </Button>
      )}
    </div>
  )
}
