/*
 * Shows one reminder as a row that can switch to editing its message or choosing a new time. Which
 * reminder is being edited or rescheduled is kept in the shared `panelState`, and the row compares
 * ids to find out whether it is the one. The buttons toggle those shared forms, and saving,
 * pausing and deleting also go through `panelState`. Only whether the details are open is local to
 * the row.
 */
import { useState, type KeyboardEvent } from 'react'
import { useHasEverBeenTrue } from '../../kit/data/index.ts'
import {
  Badge,
  Button,
  InlineConfirmation,
  IconButton,
  Row,
  TextAreaField,
} from '../../kit/ui/index.ts'
import { ReminderOccurrenceControls } from './ReminderOccurrenceControls.tsx'
import {
  ReminderCountdown,
  formatReminderTime,
  getReminderDeletionTexts,
  ReminderDeliveryBadge,
  ReminderSeriesActions,
  RescheduleReminderForm,
  useIsReminderOverdue,
  type ReminderProps,
} from './reminderRowParts.tsx'
import {
  isReminderDelivered,
  isReminderSeriesPaused,
  isRecurringSeries,
  getNextReminderTime,
} from './reminders.ts'
import { useReminderFormText } from './useReminderForm.ts'

/**
 * While the message is being edited, the form takes the place of the title, and the countdown, the
 * actions and the opening of the row are turned off. A delivered reminder keeps its details but
 * has no action buttons.
 */
export function WideReminderRow({ reminder, panelState }: ReminderProps) {
  const [areDetailsOpen, setDetailsOpen] = useState(false)
  // Once the details have been opened, they stay mounted, so that collapsing them keeps their input.
  const areDetailsMounted = useHasEverBeenTrue(areDetailsOpen)
  const isOverdue = useIsReminderOverdue(reminder)
  // Ids are compared instead of objects, because the list is reloaded after a save and then holds
  // new objects for the same reminders. If no form is open, `reminder` is missing and the result
  // is false.
  const isEditing = panelState.messageForm.reminder?.id === reminder.id
  const isRescheduling = panelState.dateForm.reminder?.id === reminder.id
  // The form for the new time sits in the same collapsible area as the details, so rescheduling
  // has to expand the row even if the details are closed. The details then stay hidden through
  // their own wrapper.
  const isExpanded = areDetailsOpen || isRescheduling

  // A one-time reminder shows its own time, even after delivery. A series shows its next time
  // instead, and an empty one, which a series without further occurrences has, becomes a sentence.
  function getScheduleText() {
    if (!isRecurringSeries(reminder)) return formatReminderTime(reminder.remind_at)
    const nextTime = getNextReminderTime(reminder)
    return nextTime ? `Next: ${formatReminderTime(nextTime)}` : 'No upcoming occurrence'
  }
  return (
    <Row
      className="qv-reminder"
      data-qv-record={`reminder ${reminder.id}`}
      data-overdue={isOverdue || undefined}
      data-delivered={isReminderDelivered(reminder) || undefined}
      title={
        isEditing ? (
          <ReminderMessageForm reminder={reminder} panelState={panelState} />
        ) : (
          reminder.message
        )
      }
      note={
        <span className="qv-reminder-note">
          {getScheduleText()}
          {isRecurringSeries(reminder) && (
            <span>{reminder.recurrence_rule || 'Recurring series'}</span>
          )}
          <ReminderDeliveryBadge type={reminder.delivery_type} />
          {isRecurringSeries(reminder) &&
            (isReminderSeriesPaused(reminder) ? (
              <Badge tone="warning">Paused series</Badge>
            ) : (
              <Badge tone="accent">Recurring</Badge>
            ))}
          {isReminderDelivered(reminder) && <Badge tone="success">✓ Delivered</Badge>}
        </span>
      }
      endContent={!isEditing && <ReminderCountdown reminder={reminder} />}
      actions={
        !isEditing &&
        !isReminderDelivered(reminder) && (
          <ReminderActions reminder={reminder} panelState={panelState} />
        )
      }
      onOpen={isEditing ? undefined : () => setDetailsOpen(!areDetailsOpen)}
      isExpandable={!isEditing}
      isCollapsed={!isExpanded}
      below={
        (isRescheduling || areDetailsMounted) && (
          <>
            {isRescheduling && (
              <RescheduleReminderForm
                reminder={reminder}
                panelState={panelState}
                saveLabel="Reschedule"
                cancelLabel="Cancel"
              />
            )}
            {areDetailsMounted && (
              <div hidden={!areDetailsOpen}>
                <ReminderOccurrenceControls
                  reminder={reminder}
                  isOpen={areDetailsOpen}
                  panelState={panelState}
                />
              </div>
            )}
          </>
        )
      }
    />
  )
}

/**
 * The second button depends on the kind of reminder: a series can be paused or skipped, while a
 * one-time reminder gets a toggle for the reschedule form. Opening the deletion question stores
 * the id of this reminder in `panelState`, and closing it stores null, so the panel knows which
 * row is asking.
 */
function ReminderActions({ reminder, panelState }: ReminderProps) {
  const { messageForm, dateForm } = panelState
  const { label, question, confirm } = getReminderDeletionTexts(reminder)
  return (
    <>
      <IconButton
        icon="edit"
        label="Edit message"
        data-qv-row-action=""
        onClick={() => messageForm.toggle(reminder)}
      />
      {isRecurringSeries(reminder) ? (
        <ReminderSeriesActions reminder={reminder} panelState={panelState} />
      ) : (
        <IconButton
          icon="clock"
          label="Reschedule"
          data-qv-row-action=""
          aria-expanded={dateForm.reminder?.id === reminder.id}
          busy={panelState.isSaving('date', reminder)}
          onClick={() => dateForm.toggle(reminder)}
        />
      )}
      <InlineConfirmation
        question={question}
        confirmLabel={confirm}
        recordName={reminder.message}
        hidesRow
        onConfirm={() => panelState.removeReminder(reminder)}
        onOpenChange={(isAsking) =>
          panelState.setDeleteConfirmationId(isAsking ? reminder.id : null)
        }
        trigger={(props) => (
          <IconButton {...props} icon="delete" label={label} data-qv-row-action="" />
        )}
      />
    </>
  )
}

/**
 * The draft text lives in `messageForm`, not in this component. Save is disabled for text made
 * only of spaces, because the message is trimmed before it's sent and would be empty. During a
 * save the field is read-only and Cancel is disabled, so the draft can't change under the running
 * request.
 */
function ReminderMessageForm({ reminder, panelState }: ReminderProps) {
  const { messageForm } = panelState
  const message = useReminderFormText(messageForm)
  const isSaving = panelState.isSaving('message', reminder)

  // Enter saves and Escape cancels. Shift+Enter and all other keys return early and keep their
  // normal effect, so a line break can still be typed.
  function handleKeyDown(event: KeyboardEvent) {
    const isSaveShortcut = event.key === 'Enter' && !event.shiftKey
    if (!isSaveShortcut && event.key !== 'Escape') return
    // Prevent Escape from also closing the panel.
    event.preventDefault()
    // Preventing the default also keeps Enter from adding a line break to the message. During a
    // save, Escape leaves the form open, just as the Cancel button is disabled then.
    if (isSaveShortcut) messageForm.save()
    else if (!isSaving) messageForm.close()
  }

  return (
    <form
      className="qv-reminder-form"
      onSubmit={(event) => {
        // Without this, the browser would submit the form itself and load a new page.
        event.preventDefault()
        messageForm.save()
      }}
    >
      <TextAreaField
        label="Reminder message"
        hideLabel
        assistantFieldName="editMessage"
        rows={1}
        autoFocus
        readOnly={isSaving}
        value={message}
        onChange={messageForm.setText}
        onKeyDown={handleKeyDown}
      />
      <Button type="submit" tone="primary" busy={isSaving} disabled={!message.trim()}>
        Save
      </Button>
      <Button tone="quiet" disabled={isSaving} onClick={messageForm.close}>
        Cancel
      </Button>
    </form>
  )
}
