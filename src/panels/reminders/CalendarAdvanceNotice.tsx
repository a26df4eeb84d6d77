import { useState } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { useLoad } from '../../kit/data/index.ts'
import { Button, Notice, NumberField, Section, SelectField, TextField } from '../../kit/ui/index.ts'
import { formatDateTime, parseTimeFromService } from '../../lib/time.ts'
import { toZonedDateTimeLocal } from '../../lib/timeZones.ts'
import { loadCalendarEventChoices, type EventChoice } from './reminders.ts'

interface CalendarAdvanceNoticeProps {
  /** `reference` (ID) of the selected event, or an empty string. */
  eventReference: string
  minutes: number
  /** Time zone in which the event's time is displayed. */
  zone: string
  /** Whether the reminder is being created, which disables the fields. */
  isSaving: boolean
  /**
   * Called when the user selects an event. `preview` is the time at which the reminder will be
   * sent, in the time zone `zone`, or an empty string if this is unknown.
   */
  onSelect: (reference: string, minutes: number, preview: string) => void
}

/** Lets the user choose an event of a connected calendar, and how long before it to be reminded. */
export function CalendarAdvanceNotice(props: CalendarAdvanceNoticeProps) {
  const { eventReference, minutes, zone, isSaving, onSelect } = props
  const [hasRequestedAccounts, setAccountsRequested] = useState(false)
  const [connection, setConnection] = useState('')
  const [calendar, setCalendar] = useState('')
  const [from, setFrom] = useState('')
  /**
   * Date from which events are listed. It's only set once the user has finished typing, so that
   * nothing loads for an incomplete date.
   */
  const [requestedFrom, setRequestedFrom] = useState('')

  const key = 'reminder event choices'
  const accounts = useLoad([key], (signal) => loadCalendarEventChoices({}, signal), {
    enabled: hasRequestedAccounts,
  })
  const calendars = useLoad(
    [key, connection],
    (signal) => loadCalendarEventChoices({ connection }, signal),
    { enabled: connection !== '' },
  )
  const events = useLoad(
    [key, connection, calendar, requestedFrom],
    (signal) => loadCalendarEventChoices({ connection, calendar, from: requestedFrom }, signal),
    { enabled: calendar !== '' },
  )
  const lastLoad = calendar ? events : connection ? calendars : accounts
  const isLoading = lastLoad.refreshing
  const choices = events.data?.events ?? []

  const selectEventAndReminderTime = (newReference: string, minutesBefore = minutes) => {
    const event = choices.find(({ reference }) => reference === newReference)
    const start = parseTimeFromService(event?.start)
    const time = start && new Date(start.getTime() - minutesBefore * 60_000)
    onSelect(newReference, minutesBefore, time ? toZonedDateTimeLocal(time, zone) : '')
  }
  /**
   * Clears the selected calendar event. Called when another list is loaded, for example for another
   * calendar.
   */
  const clearSelectedEvent = () => onSelect('', minutes, '')

  usePanelAdapter({
    view: 'calendar advance notice',
    selected: { connection, calendar, event_reference: eventReference },
    draft: { advance_minutes: minutes, from_date: from },
    dirty: eventReference !== '',
    loading: isLoading,
    guidance: GUIDANCE,
  })

  const reloadCalendarEvents = () => {
    clearSelectedEvent()
    if (from === requestedFrom) void events.reload()
    else setRequestedFrom(from)
  }

  return (
    <Section title="Advance notice before a calendar event" hidesTitleFromAssistant>
      <p className="qv-field-help">
        Choose an event and how many minutes before it to remind you. The time is checked when
        saved; later calendar edits do not move this reminder.
      </p>
      <Button
        busy={accounts.refreshing}
        disabled={isSaving || (isLoading && !accounts.refreshing)}
        onClick={() => {
          clearSelectedEvent()
          setConnection('')
          setCalendar('')
          if (hasRequestedAccounts) void accounts.reload()
          else setAccountsRequested(true)
        }}
      >
        Load calendar accounts
      </Button>
      {accounts.data?.connections && (
        <SelectField
          label="Calendar account"
          assistantFieldName="event.connection"
          disabled={isSaving || isLoading}
          options={createChoiceOptions('Choose account', accounts.data.connections)}
          value={connection}
          onChange={(next) => {
            clearSelectedEvent()
            setCalendar('')
            setConnection(next)
          }}
        />
      )}
      {connection && calendars.data?.calendars && (
        <SelectField
          label="Calendar"
          assistantFieldName="event.calendar"
          disabled={isSaving || isLoading}
          options={createChoiceOptions('Choose calendar', calendars.data.calendars)}
          value={calendar}
          onChange={(next) => {
            clearSelectedEvent()
            setCalendar(next)
          }}
        />
      )}
      {calendar && (
        <div className="qv-reminder-timing-row">
          <TextField
            label="Events from"
            type="date"
            readOnly={isSaving}
            assistantFieldName="event.from_date"
            value={from}
            onChange={(next) => {
              setFrom(next)
              clearSelectedEvent()
            }}
          />
          <Button busy={events.refreshing} disabled={isSaving} onClick={reloadCalendarEvents}>
            Refresh events
          </Button>
        </div>
      )}
      {choices.length > 0 && (
        <SelectField
          label="Event"
          readOnly={isSaving}
          assistantFieldName="event_reference"
          options={createChoiceOptions('Choose event', choices, zone)}
          value={eventReference}
          onChange={(reference) => selectEventAndReminderTime(reference)}
        />
      )}
      <NumberField
        label="Minutes before event"
        assistantFieldName="advance_minutes"
        required
        readOnly={isSaving}
        min={0}
        max={525_600}
        value={minutes}
        onChange={(next) => selectEventAndReminderTime(eventReference, next)}
      />
      {eventReference && (
        <Button tone="quiet" onClick={clearSelectedEvent}>
          Use a date and time instead
        </Button>
      )}
      {isLoading && <p role="status">Reading calendar…</p>}
      {lastLoad.error && (
        <Notice tone="error" onRetry={() => void lastLoad.reload()} retrying={isLoading}>
          {lastLoad.error}
        </Notice>
      )}
      {!isLoading && lastLoad.data && (
        <p role="status" className="qv-field-help">
          {[lastLoad.data.coverage, lastLoad.data.note].filter(Boolean).join(' ')}
        </p>
      )}
    </Section>
  )
}

const createChoiceOptions = (
  emptyLabel: string,
  choices: readonly EventChoice[],
  zone?: string,
) => [
  { value: '', label: emptyLabel },
  ...choices.map(({ reference, name, start }) => {
    const time = zone && formatDateTime(start, { zone })
    return {
      value: reference,
      label: time ? `${name} · ${time}` : name,
    }
  }),
]

const GUIDANCE =
  'Calendar advance notice creates one reminder at a verified event offset. It does not track later event edits. Use reminder_list calendar_events to read choices, then reminder_create event_reference and advance_minutes.'
