/*
 * Shows the booked meetings with their status, the state of their calendar copy and that of the
 * guest's confirmation. Each row offers only the actions that fit its booking: changing the time,
 * retrying the copy or cancelling. Retry and cancel share one service call and one action runner,
 * whose keys contain the booking's id, so that each button can show its own busy state. A
 * successful cancellation reloads both this list and the calendar.
 */
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  confirmAction,
  List,
  ListOrStatus,
  NewTabLink,
  Row,
} from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { httpsUrlOrNull } from '../../../lib/urls.ts'
import { retryOrCancelBooking, loadMeetingBookings } from '../calendar.ts'
import type { MeetingBooking } from '../calendarRecords.ts'
import type { CalendarState } from '../useCalendarState.ts'

/** Lists the meetings that guests have booked on the user's public booking page. */
export function MeetingBookings({ calendar }: { calendar: CalendarState }) {
  const list = useLoad(['calendar bookings'], loadMeetingBookings, { reloadOnPageReturn: true })
  const action = useActionRunner()

  // The key has to match the one passed to `isBusy` in the row below, or the button wouldn't show
  // that its retry is running. The toast appears only if the request succeeds, and says no more
  // than that the retry is queued.
  const retryCopyingBookingToCalendar = (booking: MeetingBooking) =>
    action.run(`retry ${booking.id}`, booking.title, async () => {
      await retryOrCancelBooking(booking, 'retry')
      calendar.toast('Calendar copy retry queued.')
    })
  const confirmAndCancelBooking = (booking: MeetingBooking) => {
    // The question explains the button "OK", because "Cancel" in the browser's dialog keeps the
    // meeting.
    if (
      !confirmAction(
        'Cancel this meeting and notify the guest?\n\nChoose OK to cancel the meeting.',
      )
    )
      return
    // Reached only after the user has confirmed. Declining returns before anything is sent.
    void action.run(`cancel ${booking.id}`, booking.title, async () => {
      await retryOrCancelBooking(booking, 'cancel')
      // The meeting appears in this list and may also have a copy in the calendar, so both are
      // reloaded, in parallel. If the cancellation fails, the error leaves the callback first and
      // neither reload starts.
      await Promise.all([list.reload(), calendar.reload()])
    })
  }

  return (
    <>
      <Button size="small" icon="refresh" busy={list.refreshing} onClick={() => void list.reload()}>
        Refresh bookings
      </Button>
      <ListOrStatus
        loadState={list}
        actionRunner={action}
        count={list.data?.length}
        empty={{ title: 'No bookings yet.' }}
      >
        <List>
          {list.data?.map((booking) => {
            const { id, title, status, sync_state } = booking
            // Every status other than "cancelled" counts as active, including ones that this code
            // doesn't know.
            const isActive = status !== 'cancelled'
            // Null hides the "Change time" link, both for a cancelled booking and for an address
            // that `httpsUrlOrNull` turns down. The retry button, in contrast, depends on
            // `sync_state` alone and not on the booking being active.
            const manageUrl = isActive ? httpsUrlOrNull(booking.manage_url) : null
            return (
              <Row
                key={id}
                title={title}
                note={
                  <>
                    {formatDateTime(booking.starts_at)} · {titleCaseKey(status)}
                    <br />
                    Calendar copy: {SYNC_LABELS[sync_state] ?? titleCaseKey(sync_state)} ·
                    Confirmation:{' '}
                    {NOTIFICATION_LABELS[booking.notification_state] ??
                      titleCaseKey(booking.notification_state)}
                  </>
                }
              >
                {manageUrl && <NewTabLink href={manageUrl}>Change time</NewTabLink>}
                {sync_state === 'pending' && (
                  <Button
                    size="small"
                    tone="quiet"
                    busy={action.isBusy(`retry ${id}`)}
                    onClick={() => void retryCopyingBookingToCalendar(booking)}
                  >
                    Retry copy
                  </Button>
                )}
                {isActive && (
                  <Button
                    size="small"
                    tone="quiet"
                    busy={action.isBusy(`cancel ${id}`)}
                    onClick={() => confirmAndCancelBooking(booking)}
                  >
                    Cancel
                  </Button>
                )}
              </Row>
            )
          })}
        </List>
      </ListOrStatus>
    </>
  )
}

/**
 * A state without an entry here is shown through `titleCaseKey` instead, so a new state still gets
 * a readable label. The component can use this constant although it is declared further down,
 * because it reads it only when rendering.
 */
const SYNC_LABELS: Record<string, string> = {
  none: 'Not requested',
  pending: 'Waiting to sync',
  synced: 'Up to date',
}

/**
 * Describes the confirmation to the guest, independently of the calendar copy: a booking can be
 * "Up to date" and "Queued" at once. Missing states fall back to `titleCaseKey` here too.
 */
const NOTIFICATION_LABELS: Record<string, string> = {
  pending: 'Queued',
  sending: 'Sending',
  sent: 'Sent',
  uncertain: 'Delivery not confirmed',
}
