import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import {
  useActionRunner,
  useClock,
  useProjectLabelFormatter,
  useVersionedForm,
} from '../../../kit/data/index.ts'
import { scrollOpenedElementIntoView } from '../../../kit/motion/index.ts'
import {
  Button,
  CheckboxField,
  FieldGrid,
  FormFooter,
  Notice,
  ActionError,
  Section,
  SelectField,
  TextField,
  useAnnounceStateChange,
} from '../../../kit/ui/index.ts'
import { createUuid } from '../../../lib/ids.ts'
import {
  checkCalendarConflicts,
  getEditableCalendars,
  saveCalendarEvent,
  type CalendarEventDraft,
  type ConflictReport,
} from '../calendar.ts'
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
  const action = useActionRunner()
  const today = useClock(60_000, (now) => calendar.today(new Date(now)))
  const [newEventDefaults, setNewEventDefaults] = useState({ today, draft })
  const [conflictCheck, setConflictCheck] = useState<{
    /** The form's values when they were checked, as JSON. */
    checkedValues: string
    report: ConflictReport
  } | null>(null)

  const { form, base: event } = useVersionedForm(
    editedEvent && calendar.findLatestOfSeries(editedEvent),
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
  // If midnight passes before the user has changed a new event, move the event from the previous day
  // to the new one.
  if (today !== newEventDefaults.today && !form.dirty) {
    const { start } = newEventDefaults.draft
    const changesForToday =
      start.startsWith(newEventDefaults.today) &&
      getDraftChangesForNewStart(newEventDefaults.draft, today + start.slice(10))
    setNewEventDefaults({ today, draft: { ...newEventDefaults.draft, ...changesForToday } })
  }
  const { values, change } = form
  const { title, start, end, timezone } = values
  const [updateStart] = useState(createEventStartUpdater)
  /** Start and end of the event before "All day" was turned on. */
  const [previousTimes, setPreviousTimes] = useState<{ start: string; end: string }>()
  const setAllDay = (isNowAllDay: boolean) => {
    setPreviousTimes(isNowAllDay ? { start, end } : undefined)
    change(
      isNowAllDay ? getAllDayEventTimes(values) : restoreTimesAfterAllDay(values, previousTimes),
    )
  }
  /**
   * Sets the time of an all-day event to midnight. The values of its date fields still contain a
   * time.
   */
  const toMidnightIfAllDay = (dateTime: string) =>
    values.all_day ? replaceTimeWithMidnight(dateTime) : dateTime
  usePanelAdapter({ view: 'edit', draft: { title, start, end, timezone } })

  const checkForConflicts = () =>
    action.run('check', async () => {
      const report = await checkCalendarConflicts({ ...getEventIdAndRevision(event), ...values })
      setConflictCheck({ checkedValues: JSON.stringify(values), report })
    })
  // Hide the result of the conflict check once the user has changed the event.
  const report =
    conflictCheck?.checkedValues === JSON.stringify(values) ? conflictCheck.report : null
  // Only announce conflicts, because screen readers already announce the notice that there are
  // none.
  useAnnounceStateChange(
    report,
    report &&
      !hasNoConflicts(report) &&
      `${getConflictReportText(report)} ${getConflictingEventNames(report)}`,
  )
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
          onChange={(start) => change(updateStart(values, toMidnightIfAllDay(start)))}
        />
        <TextField
          label="End"
          type="datetime-local"
          required
          periodStart={start}
          help={values.all_day && 'The end is midnight after the last day.'}
          {...form.field('end')}
          onChange={(end) => change({ end: toMidnightIfAllDay(end) })}
        />
        <CheckboxField label="All day" {...form.field('all_day')} onChange={setAllDay} />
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
      <ActionError>{action.error}</ActionError>
      {report && <ConflictNotice {...report} />}
      <FormFooter form={form} saveLabel="Save event" onCancel={calendar.leave}>
        <Button tone="quiet" busy={action.busy} disabled={form.saving} onClick={checkForConflicts}>
          Check conflicts
        </Button>
      </FormFooter>
    </form>
  )
}

const getEventIdAndRevision = (event: CalendarEvent | null) =>
  event && { id: event.id, revision: event.revision }

export function useEditableCalendarOptions(
  workspace: CalendarState['workspace'],
  projectId: number | null,
) {
  const calendars = workspace ? getEditableCalendars(workspace, projectId) : []
  const named = calendars.map(({ id: value, name, project_id: id }) => ({ value, id, name }))
  const getLabel = useProjectLabelFormatter(named)
  return named.map((each) => ({ value: each.value, label: `QV Cal: ${getLabel(each)}` }))
}

const hasNoConflicts = ({ complete, conflicts }: ConflictReport) =>
  complete && conflicts.length === 0

function getConflictReportText(report: ConflictReport): string {
  if (hasNoConflicts(report)) return 'No conflicts in the selected calendars.'
  return report.complete ? 'Overlapping events:' : 'Some calendars could not be checked.'
}

const getConflictingEventNames = ({ conflicts }: ConflictReport) =>
  conflicts.map(({ summary }) => summary).join(', ')

const ConflictNotice = (report: ConflictReport) => (
  <Notice ref={scrollOpenedElementIntoView} tone={hasNoConflicts(report) ? 'success' : 'warning'}>
    {getConflictReportText(report)}
    {report.conflicts.map(({ summary, calendar }, index) => (
      <div key={index}>
        {summary} · {calendar}
      </div>
    ))}
  </Notice>
)
