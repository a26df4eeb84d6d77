import { useState } from 'react'
import {
  Badge,
  Button,
  InlineConfirmation,
  ProductivityRowAction,
  ProductivitySection,
  Section,
  TextAreaField,
} from '../../kit/ui/index.ts'
import { ReminderOccurrenceControls } from './ReminderOccurrenceControls.tsx'
import {
  ReminderCountdown,
  ReminderSeriesActions,
  formatReminderTime,
  RescheduleReminderForm,
  type ReminderProps,
} from './reminderRowParts.tsx'
import {
  DELIVERIES,
  isReminderDelivered,
  isReminderSeriesPaused,
  isRecurringSeries,
  getNextReminderTime,
} from './reminders.ts'
import { useReminderFormText } from './useReminderForm.ts'

/** A reminder on phones. Its buttons are in a collapsible section. */
export function PhoneReminderRow({ reminder, panelState }: ReminderProps) {
  const isEditing = panelState.messageForm.reminder?.id === reminder.id
  const time = getNextReminderTime(reminder)
  const delivery = DELIVERIES.find(({ value }) => value === reminder.delivery_type)?.label
  const isDelivered = isReminderDelivered(reminder)
  return (
    <article
      className="qv-productivity-card"
      data-qv-record={`reminder ${reminder.id}`}
      aria-label={reminder.message}
    >
      {isEditing ? (
        <ReminderMessageForm reminder={reminder} panelState={panelState} />
      ) : (
        <h3>{reminder.message}</h3>
      )}
      <p className="qv-productivity-meta">{getNextReminderTimeText(reminder, time)}</p>
      <div className="qv-productivity-status">
        {delivery && <Badge>{delivery}</Badge>}
        {isRecurringSeries(reminder) && <Badge tone="accent">Recurring</Badge>}
        {isDelivered && <Badge tone="success">Delivered</Badge>}
        {!isDelivered && time && !isReminderSeriesPaused(reminder) && (
          <ReminderCountdown reminder={reminder} />
        )}
      </div>
      {isDelivered ? (
        <ScheduleAndHistorySection reminder={reminder} panelState={panelState} />
      ) : (
        <ReminderOptions reminder={reminder} panelState={panelState} />
      )}
    </article>
  )
}

function getNextReminderTimeText(reminder: ReminderProps['reminder'], nextTime: string): string {
  if (isReminderSeriesPaused(reminder)) return 'Series paused'
  if (!nextTime) return 'No upcoming occurrence'
  return `${isRecurringSeries(reminder) ? 'Next: ' : ''}${formatReminderTime(nextTime)}`
}

function ReminderOptions({ reminder, panelState }: ReminderProps) {
  const { action, messageForm, dateForm } = panelState
  const isRecurring = isRecurringSeries(reminder)
  const kind = isRecurring ? 'series' : 'reminder'
  return (
    <ProductivitySection title="Reminder options">
      {isRecurring && (
        <p className="qv-productivity-meta">{reminder.recurrence_rule || 'Recurring series'}</p>
      )}
      <div className="qv-reminder-options">
        <ProductivityRowAction
          icon="edit"
          label="Edit message"
          disabled={action.busy || messageForm.reminder?.id === reminder.id}
          onClick={() => messageForm.toggle(reminder)}
        />
        {isRecurring ? (
          <ReminderSeriesActions
            reminder={reminder}
            panelState={panelState}
            skipLabel="Skip next"
            disabled={action.busy}
          />
        ) : (
          <ProductivityRowAction
            icon="clock"
            label="Reschedule"
            disabled={action.busy}
            onClick={() => dateForm.toggle(reminder)}
          />
        )}
        <InlineConfirmation
          question={
            isRecurring
              ? 'Cancel this recurring series and its future reminders?'
              : 'Delete this reminder?'
          }
          confirmLabel={isRecurring ? 'Confirm cancellation' : 'Confirm delete'}
          cancelLabel={`Keep ${kind}`}
          recordName={reminder.message}
          disabled={action.busy}
          hidesRow
          onConfirm={() => panelState.removeReminder(reminder)}
          onOpenChange={(isAsking) =>
            panelState.setDeleteConfirmationId(isAsking ? reminder.id : null)
          }
          trigger={(props) => (
            <ProductivityRowAction
              {...props}
              icon="delete"
              label={isRecurring ? 'Cancel series' : 'Delete reminder'}
              disabled={action.busy}
            />
          )}
        />
      </div>
      {dateForm.reminder?.id === reminder.id && (
        <RescheduleReminderForm
          reminder={reminder}
          panelState={panelState}
          saveLabel="Save date"
          cancelLabel="Keep date"
        />
      )}
      <ScheduleAndHistorySection reminder={reminder} panelState={panelState} />
    </ProductivitySection>
  )
}

function ScheduleAndHistorySection({ reminder, panelState }: ReminderProps) {
  const [isOpen, setOpen] = useState(false)
  return (
    <Section
      title="Schedule, completion and history"
      toolGroup="productivity"
      hidesTitleFromAssistant
      mountOnOpen
      onOpen={() => setOpen(true)}
      onClose={() => setOpen(false)}
    >
      <ReminderOccurrenceControls reminder={reminder} isOpen={isOpen} panelState={panelState} />
    </Section>
  )
}

function ReminderMessageForm({ reminder, panelState }: ReminderProps) {
  const { action, messageForm } = panelState
  const message = useReminderFormText(messageForm)
  const isSaving = panelState.isSaving('message', reminder)
  return (
    <form
      className="qv-reminder-form"
      onSubmit={(event) => {
        event.preventDefault()
        messageForm.save()
      }}
    >
      <TextAreaField
        label="Reminder message"
        assistantFieldName="editMessage"
        autoFocus
        readOnly={isSaving}
        value={message}
        onChange={messageForm.setText}
      />
      <Button type="submit" tone="primary" busy={isSaving} disabled={!message.trim()}>
        Save
      </Button>
      <Button disabled={action.busy} onClick={messageForm.close}>
        Cancel
      </Button>
    </form>
  )
}
