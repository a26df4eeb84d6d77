import { usePanelAdapter } from '../../../kit/context/index.ts'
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
import { CalendarScreenHeader } from './CalendarScreenHeader.tsx'
import { AdvancedEventFields } from './AdvancedEventFields.tsx'
import { ConflictNotice, useConflictCheck } from './conflictCheck.tsx'
import { useEditableCalendarOptions } from './useEditableCalendarOptions.ts'
import { useEventForm, type EventFormOptions } from './useEventForm.ts'
import { useEventTimes } from './useEventTimes.ts'

/** Form for adding an event, or for editing an event or a whole series. */
export function CalendarEventEditor(props: EventFormOptions) {
  const { calendar } = props
  const { workspace } = calendar
  const calendarOptions = useEditableCalendarOptions(workspace, calendar.projectId)
  const { form, savedEvent } = useEventForm(props)
  const { values, change } = form
  const { changeStart, changeEnd, changeAllDay } = useEventTimes(values, change)
  const conflictCheck = useConflictCheck(savedEvent, values)
  const { title, start, end, timezone } = values
  usePanelAdapter({ view: 'edit', draft: { title, start, end, timezone } })
  if (!workspace) return null

  return (
    <form className="qv-cal-form" onSubmit={form.submit}>
      <CalendarScreenHeader
        calendar={calendar}
        title={savedEvent ? 'Edit event' : 'New event'}
        hasAutoFocusedField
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
        <SelectField label="Calendar" options={calendarOptions} {...form.field('calendar_id')} />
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
      <Section title="Advanced" hidesTitleFromAssistant>
        <AdvancedEventFields
          workspace={workspace}
          values={values}
          change={change}
          readOnly={form.readOnly}
        />
      </Section>
      <CheckboxField
        label="Save even if there are conflicts or unchecked calendars"
        {...form.field('allow_conflicts')}
      />
      <ActionError>{conflictCheck.error}</ActionError>
      {conflictCheck.report && <ConflictNotice report={conflictCheck.report} />}
      <FormFooter form={form} saveLabel="Save event" onCancel={calendar.showCalendar}>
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
