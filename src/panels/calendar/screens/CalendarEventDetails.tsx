import { useState } from 'react'
import { Button, ButtonLink, InlineConfirmation, HintText } from '../../../kit/ui/index.ts'
import { formatTimeZoneName } from '../../../lib/time.ts'
import { httpsUrlOrNull } from '../../../lib/urls.ts'
import { AddReminderForm } from '../../reminders/index.ts'
import { createDraftFromEvent, getDefaultReminderTime } from '../drafts.ts'
import type { CalendarEvent } from '../events.ts'
import { getCalendarColorStyle, formatEventDateAndTime } from '../labels.ts'
import type { CalendarState } from '../useCalendarState.ts'
import { CalendarScreenHeader } from './CalendarScreenHeader.tsx'
import { useCancelOptions } from './useCancelOptions.ts'

interface EventDetailProps {
  calendar: CalendarState
  event: CalendarEvent
  onOpenReminders: (() => void) | undefined
}

/** Details of a calendar event, with buttons for all its actions. */
export function CalendarEventDetails({ calendar, event, onOpenReminders }: EventDetailProps) {
  const { zone } = calendar
  const [isReminderFormOpen, setReminderFormOpen] = useState(false)
  const { recurrence } = event
  const webLink = httpsUrlOrNull(event.webLink)
  const { cancelOption, otherCancelOption } = useCancelOptions(calendar, event)

  return (
    <article className="qv-cal-detail">
      <CalendarScreenHeader calendar={calendar} title={event.summary} />
      <p>
        {formatEventDateAndTime(event, zone)} · {formatTimeZoneName(zone)}
      </p>
      <HintText style={getCalendarColorStyle(event)}>
        <i className="qv-cal-dot" />
        {event.calendar_name}
        {recurrence && ` · Repeats ${recurrence.frequency}`}
      </HintText>
      {event.location && <p>{event.location}</p>}
      {event.description && <p className="qv-cal-notes">{event.description}</p>}
      <div className="qv-cal-actions">
        {event.can_edit && (
          <Button
            icon="edit"
            onClick={() =>
              calendar.openSubscreen({
                name: 'edit',
                event,
                draft: createDraftFromEvent(event, calendar.period.anchor),
              })
            }
          >
            {recurrence ? 'Edit series' : 'Edit event'}
          </Button>
        )}
        <Button icon="bell" onClick={() => setReminderFormOpen(true)}>
          Add reminder
        </Button>
        <ButtonLink icon="external" href={webLink}>
          Open calendar app
        </ButtonLink>
        {onOpenReminders && (
          <Button tone="quiet" onClick={onOpenReminders}>
            Manage reminders
          </Button>
        )}
        {event.can_edit && (
          <InlineConfirmation
            question={
              recurrence
                ? 'Cancel this occurrence or the entire series?'
                : 'Cancel this event? It will be removed from the active schedule.'
            }
            confirmLabel={cancelOption.label}
            recordName={event.summary}
            onConfirm={cancelOption.onConfirm}
            alternative={otherCancelOption}
            cancelLabel="Keep event"
            trigger={(props) => (
              <Button {...props} tone="quiet" icon="delete">
                Cancel event
              </Button>
            )}
          />
        )}
      </div>
      {event.booking_id !== null && (
        <HintText>Manage guest bookings in Calendar settings → Meeting bookings.</HintText>
      )}
      {isReminderFormOpen && (
        <EventReminderForm
          event={event}
          zone={zone}
          onClose={() => setReminderFormOpen(false)}
          onCreated={() => calendar.toast('Reminder saved. Edit it in Reminders.')}
        />
      )}
    </article>
  )
}

interface EventReminderFormProps {
  event: CalendarEvent
  zone: string
  onClose: () => void
  onCreated: () => void
}

function EventReminderForm({ event, zone, onClose, onCreated }: EventReminderFormProps) {
  const followsEvent = event.provider === 'qv' && !event.isAllDay && !event.recurrence
  return (
    <AddReminderForm
      inPanel={false}
      initialDraft={{
        message: `Prepare for ${event.summary}`,
        date: getDefaultReminderTime(event, zone),
        timezone: zone,
        eventReference: followsEvent ? `qv:${event.id}:${event.revision}` : undefined,
      }}
      footer={
        followsEvent
          ? 'This reminder follows changes to the Quorvin event.'
          : 'This reminder uses the selected time. Later calendar edits do not move it.'
      }
      onClose={onClose}
      onCreated={onCreated}
    />
  )
}
