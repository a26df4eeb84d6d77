import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useClock, useVersionedForm } from '../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  FieldGrid,
  FormFooter,
  ActionError,
  Section,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { createUuid } from '../../../lib/ids.ts'
import { saveCalendarEvent, type CalendarEventDraft } from '../calendar.ts'
import {
  replaceTimeWithMidnight,
  createDraftFromEvent,
  createEventStartUpdater,
  getLastDayOfEvent,
  getAllDayEventTimes,
  restoreTimesAfterAllDay,
  getDraftChangesForNewStart,
} from '../drafts.ts'
import type { CalendarEvent } from '../events.ts'
import type { CalendarState } from '../useCalendarState.ts'
import { CalendarScreenHeader } from './CalendarScreenHeader.tsx'
import { AdvancedEventFields } from './AdvancedEventFields.tsx'
import { ConflictNotice, useConflictCheck } from './conflicts.tsx'
import { useEditableCalendarOptions } from './useEditableCalendarOptions.ts'

interface EventEditorProps {
  calendar: CalendarState
  /** The event to edit, or null for a new one. */
  editedEvent: CalendarEvent | null
  draft: CalendarEventDraft
}

export function CalendarEventEditor({ calendar, editedEvent, draft }: EventEditorProps) {
  const { workspace } = calendar
  const calendars = useEditableCalendarOptions(workspace, calendar.projectId)
  // Identifies this event, so that saving it again after an error doesn't create a second one. The
  // key is part of the form's values, so that it is kept together with the input.
  const [request_key] = useState(createUuid)
  const today = useClock(60_000, (now) => calendar.getToday(new Date(now)))
  const [newEventDefaults, setNewEventDefaults] = useState({ today, draft })

  const { form, base: event } = useVersionedForm(
    editedEvent && calendar.findAnyOccurrence(editedEvent),
    (savedEvent) => ({
      ...(savedEvent ? createDraftFromEvent(savedEvent, calendar.anchor) : newEventDefaults.draft),
      request_key,
    }),
    async (values, savedEvent) => {
      await saveCalendarEvent({ ...getEventIdAndRevision(savedEvent), ...values })
      const [firstDay, lastDay] = [values.start.slice(0, 10), getLastDayOfEvent(values)]
      await calendar.showSavedChange('Event saved in Quorvin.', firstDay, lastDay)
    },
    {
      createsRecord: !editedEvent,
      onSaved: calendar.leave,
      question: 'Discard this unsaved event?',
    },
  )
  const hasDayChanged = today !== newEventDefaults.today
  if (hasDayChanged && !form.dirty)
    setNewEventDefaults(moveDefaultsToToday(newEventDefaults, today))

  const { values, change } = form
  const { changeStart, changeEnd, changeAllDay } = useEventTimes(values, change)
  const conflictCheck = useConflictCheck(getEventIdAndRevision(event), values)
  const { title, start, end, timezone } = values
  usePanelAdapter({ view: 'edit', draft: { title, start, end, timezone } })
  if (!workspace) return null

  return (
    <form className="qv-cal-form" onSubmit={form.submit}>
      <CalendarScreenHeader
        calendar={calendar}
        title={event ? 'Edit event' : 'New event'}
        hasFocusedField
      />
      <FieldGrid columns={2}>
        <TextField
          className="qv-field-wide"
          label="Event title"
          required
          maxLength={250}
          autoFocus
          {...form.field('title')}
        />
        <SelectField label="Calendar" options={calendars} {...form.field('calendar_id')} />
        <TextField label="Time zone" required {...form.field('timezone')} />
        <TextField
          label="Start"
          type="datetime-local"
          required
          {...form.field('start')}
          onChange={changeStart}
        />
        <TextField
          label="End"
          type="datetime-local"
          required
          periodStart={start}
          help={values.all_day && 'The end is midnight after the last day.'}
          {...form.field('end')}
          onChange={changeEnd}
        />
        <CheckboxField label="All day" {...form.field('all_day')} onChange={changeAllDay} />
        <CheckboxField label="Show as busy" {...form.field('busy')} />
        <TextField
          className="qv-field-wide"
          label="Location"
          maxLength={500}
          {...form.field('location')}
        />
      </FieldGrid>
      <Section title="Advanced" isTitleForAssistant={false}>
        <AdvancedEventFields
          workspace={workspace}
          values={values}
          change={change}
          readOnly={form.isLocked}
        />
      </Section>
      <CheckboxField
        label="Save even if there are conflicts or unchecked calendars"
        {...form.field('allow_conflicts')}
      />
      <ActionError>{conflictCheck.error}</ActionError>
      {conflictCheck.report && <ConflictNotice {...conflictCheck.report} />}
      <FormFooter form={form} saveLabel="Save event" onCancel={calendar.leave}>
        <Button
          tone="quiet"
          busy={conflictCheck.isChecking}
          disabled={form.saving}
          onClick={conflictCheck.checkForConflicts}
        >
          Check conflicts
        </Button>
      </FormFooter>
    </form>
  )
}

const getEventIdAndRevision = (event: CalendarEvent | null) =>
  event && { id: event.id, revision: event.revision }

interface NewEventDefaults {
  /** Today's date when the defaults were set. */
  today: string
  draft: CalendarEventDraft
}

/**
 * Updates a new event that the user hasn't changed yet after midnight has passed. If it was planned
 * for the day that was "today" until then, it moves to the new day.
 */
function moveDefaultsToToday(defaults: NewEventDefaults, today: string): NewEventDefaults {
  const { draft } = defaults
  if (!draft.start.startsWith(defaults.today)) return { today, draft }
  const newStart = today + draft.start.slice(10)
  return { today, draft: { ...draft, ...getDraftChangesForNewStart(draft, newStart) } }
}

/** Handlers for the fields "Start", "End" and "All day", which depend on each other. */
function useEventTimes(
  values: CalendarEventDraft,
  change: (changes: Partial<CalendarEventDraft>) => void,
) {
  const { start, end, all_day } = values
  const [updateStart] = useState(createEventStartUpdater)
  const [timesBeforeAllDay, setTimesBeforeAllDay] = useState<{ start: string; end: string }>()
  // The date fields of an all-day event still contain a time, which has to be midnight.
  const toMidnightIfAllDay = (dateTime: string) =>
    all_day ? replaceTimeWithMidnight(dateTime) : dateTime
  return {
    changeStart: (newStart: string) => change(updateStart(values, toMidnightIfAllDay(newStart))),
    changeEnd: (newEnd: string) => change({ end: toMidnightIfAllDay(newEnd) }),
    changeAllDay(isAllDay: boolean) {
      if (isAllDay) {
        setTimesBeforeAllDay({ start, end })
        change(getAllDayEventTimes(values))
      } else {
        setTimesBeforeAllDay(undefined)
        change(restoreTimesAfterAllDay(values, timesBeforeAllDay))
      }
    },
  }
}
