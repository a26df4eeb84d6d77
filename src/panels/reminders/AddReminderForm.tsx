import { useState, type ReactNode } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { useForm, useLoad, type Action, type Form } from '../../kit/data/index.ts'
import {
  CheckboxField,
  ErrorNotices,
  FieldGrid,
  FormFooter,
  PanelFrame,
  SelectField,
  TextAreaField,
  TextField,
  ToolHint,
} from '../../kit/ui/index.ts'
import { deviceTimeZone } from '../../lib/time.ts'
import { toZonedDateTimeLocal } from '../../lib/timeZones.ts'
import { CalendarAdvanceNotice } from './CalendarAdvanceNotice.tsx'
import { HINT } from './intro.ts'
import { ReminderScheduleEditor } from './ReminderScheduleEditor.tsx'
import {
  createReminder,
  DELIVERIES,
  TIME_HAS_PASSED_ERROR,
  loadPlansForReminder,
  type NewReminder,
} from './reminders.ts'
import { defaultReminderSchedule } from './schedule.ts'
import { GUIDANCE } from './useReportRemindersToAssistant.ts'
import './reminders.css'

/** Initial values of the form for a reminder that the user creates from a calendar event. */
interface ReminderDraft {
  message: string
  /** When the reminder is sent: a local time in the time zone `timezone`. */
  date: string
  timezone: string
  /**
   * Reference (ID) of an event in the user's own calendar. If the event moves, the reminder moves
   * with it.
   */
  eventReference?: string | undefined
}

interface AddReminderFormProps {
  initialDraft?: ReminderDraft | undefined
  /**
   * Called after the reminder was created. The form waits for it before it counts as saved and
   * closes.
   */
  onCreated: () => unknown
  onClose: () => void
  /** Whether the form is displayed inside the Reminders panel. False if it has its own dialog. */
  inPanel?: boolean
  /** Actions on the list of reminders. Their errors are displayed here if this replaces the list. */
  listActionRunner?: Action
  footer?: ReactNode
}

export function AddReminderForm(props: AddReminderFormProps) {
  const { initialDraft, onCreated, onClose, inPanel = true, listActionRunner, footer } = props
  const [initialValues] = useState(() => createInitialReminderValues(initialDraft))
  const form = useForm(
    initialValues,
    async (reminder) => {
      await createReminder(reminder)
      await onCreated()
      return initialValues
    },
    {
      createsRecord: true,
      onSaved: onClose,
      // Mention reminders in the question about unsaved changes, because this form is also used in
      // the calendar.
      question: 'Discard unsaved Reminder changes?',
      checks: { date: checkReminderDate },
    },
  )
  const plans = useLoad(['reminder plans'], loadPlansForReminder)
  const { values } = form
  const { eventReference, schedule } = values
  // An advance notice is sent before a calendar event. Either the user has opened the form from this
  // event, or they have selected it in `CalendarAdvanceNotice`.
  const isAdvanceNotice = eventReference !== ''
  const plan = plans.data?.find(({ id }) => id === values.planId)

  usePanelAdapter({
    view: 'add reminder',
    loading: form.saving,
    draft: {
      message: values.message,
      remind_at: values.date,
      recurrence: JSON.stringify(schedule),
      plan: plan?.name ?? '',
      plan_id: String(values.planId ?? ''),
      event_reference: eventReference,
      advance_minutes: values.advanceMinutes,
    },
    guidance: GUIDANCE,
  })

  return (
    <PanelFrame
      isOpen
      inPanel={inPanel}
      icon="clock"
      title="Add reminder"
      closeLabel="Cancel adding reminder"
      onClose={() => form.confirmDiscard(onClose)}
      footer={footer}
    >
      <ToolHint content={HINT} intro={<AddReminderHelp />} />
      <ErrorNotices actionRunner={listActionRunner} />
      <form className="qv-reminder-create" onSubmit={form.submit}>
        <FieldGrid columns={2}>
          <TextAreaField
            className="qv-field-wide"
            label="Remind me to"
            rows={2}
            autoFocus
            placeholder="What should Quorvin remind you about?"
            {...form.field('message')}
            assistantFieldName="newMessage"
          />
          <TextField
            label="Date & time"
            type="datetime-local"
            required
            readOnly={isAdvanceNotice}
            // If the user has selected an event, `ReminderTiming` shows the time zone.
            help={
              initialDraft?.eventReference
                ? `Time zone: ${initialDraft.timezone}`
                : !isAdvanceNotice && 'Choose the time zone in Repeat and timing below.'
            }
            {...form.field('date')}
            assistantFieldName="newDate"
          />
          <SelectField
            label="Notify me by"
            options={DELIVERIES}
            {...form.field('delivery')}
            assistantFieldName="newDelivery"
          />
        </FieldGrid>
        <ReminderTiming form={form} initialDraft={initialDraft} />
        {Boolean(plans.data?.length) && (
          <SelectField
            label="Link to plan (optional)"
            options={[
              { value: null, label: 'No linked plan' },
              ...(plans.data ?? []).map(({ id, name }) => ({ value: id, label: name })),
            ]}
            {...form.field('planId')}
            assistantFieldName="plan_id"
          />
        )}
        {plans.error && (
          <p role="status" className="qv-field-help">
            Plans could not be loaded. You can still create an unlinked reminder.
          </p>
        )}
        <FormFooter
          form={form}
          saveLabel={form.saving ? 'Adding…' : 'Add reminder'}
          canSave={values.message.trim() !== '' && values.date !== ''}
          onCancel={onClose}
        >
          {form.error?.includes('already exists') && (
            <CheckboxField
              label="Create another matching reminder"
              {...form.field('confirmDuplicate')}
              assistantFieldName="confirm_duplicate"
            />
          )}
        </FormFooter>
      </form>
    </PanelFrame>
  )
}

interface ReminderTimingProps {
  form: Form<NewReminder>
  initialDraft: ReminderDraft | undefined
}

/** Lets the user be reminded before a calendar event, or at times that a schedule defines. */
function ReminderTiming({ form, initialDraft }: ReminderTimingProps) {
  const { eventReference, advanceMinutes, schedule } = form.values
  // If the form was opened from the calendar, always show the name of the calendar's time zone.
  const previewZone =
    schedule.timezone === deviceTimeZone() && !initialDraft
      ? 'your device time zone'
      : schedule.timezone
  const eventHelp = (
    <p className="qv-field-help">
      One-time event notice selected. The date shown is a preview in {previewZone}.
    </p>
  )
  // If the user has opened the form from an event, they can't choose another one.
  const isEventFixed = eventReference !== '' && eventReference === initialDraft?.eventReference
  if (isEventFixed)
    return (
      <>
        <p className="qv-field-help">
          Remind me 15 minutes before this Quorvin event. The reminder follows event time changes.
        </p>
        {eventHelp}
      </>
    )
  return (
    <>
      <CalendarAdvanceNotice
        eventReference={eventReference}
        minutes={advanceMinutes}
        isSaving={form.saving}
        zone={schedule.timezone}
        onSelect={(reference, minutes, preview) =>
          form.change({
            eventReference: reference,
            advanceMinutes: minutes,
            confirmDuplicate: false,
            ...(preview && { date: preview }),
          })
        }
      />
      {eventReference ? (
        eventHelp
      ) : (
        <ReminderScheduleEditor
          {...form.field('schedule')}
          onChange={(next) => form.change({ schedule: next, confirmDuplicate: false })}
        />
      )}
    </>
  )
}

/** Returns an error if the chosen time of a one-time reminder has passed, and false otherwise. */
function checkReminderDate(date: string, { schedule, eventReference }: NewReminder) {
  // The date of an advance notice is calculated from its calendar event. A recurring reminder can
  // start in the past, for example on a birthday.
  const mustBeInFuture = !eventReference && schedule.frequency === 'once'
  if (!mustBeInFuture || date === '') return false
  return date < toZonedDateTimeLocal(new Date(), schedule.timezone) && TIME_HAS_PASSED_ERROR
}

const createInitialReminderValues = (draft?: ReminderDraft): NewReminder => ({
  message: draft?.message ?? '',
  date: draft?.date ?? '',
  delivery: 'both',
  schedule: defaultReminderSchedule(draft?.timezone),
  planId: null,
  eventReference: draft?.eventReference ?? '',
  advanceMinutes: 15,
  confirmDuplicate: false,
})

/**
 * Help text about adding reminders, displayed under "How does this work?" in the Reminders panel.
 */
export const AddReminderHelp = () => (
  <p>
    Choose Add in the header to create a reminder. The message, date, delivery, and repeat settings
    apply only to that reminder, and you can choose its time zone from a list. You can also link a
    saved plan. The reminder will then ask if you want help with logging, but it won’t change the
    plan. Use Pending, Delivered, and All to browse your reminders. Each one has its own schedule,
    snooze and completion options, and history. The time of an advance notice is checked against the
    calendar event, but it won’t change if the event is edited later.
  </p>
)
