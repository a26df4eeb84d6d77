import { useState } from 'react'
import { formatDateTime, formatLocalIsoDateTime, parseTimeFromService } from '../../lib/time.ts'
import { useClock } from '../../kit/data/index.ts'
import { Badge, Button, ProductivityRowAction, TextField } from '../../kit/ui/index.ts'
import { reminderCountdown } from './reminderCountdown.ts'
import {
  TIME_HAS_PASSED_ERROR,
  isReminderDelivered,
  isReminderSeriesPaused,
  isRecurringSeries,
  getNextReminderTime,
  type Reminder,
} from './reminders.ts'
import { useReminderFormText } from './useReminderForm.ts'
import type { RemindersState } from './useRemindersPanelState.ts'

export interface ReminderProps {
  reminder: Reminder
  panelState: RemindersState
}

/** Formats the time of a reminder. Invalid times are returned unchanged. */
export const formatReminderTime = (time: string) => formatDateTime(time) || time

/**
 * Shows how much time is left until a reminder is sent. Only this component re-renders every
 * second, not the whole list.
 */
export function ReminderCountdown({ reminder }: { reminder: Reminder }) {
  const time = parseTimeFromService(getNextReminderTime(reminder))?.getTime()
  const countdown = useClock(time === undefined ? null : 1000, (now) =>
    time === undefined ? null : reminderCountdown(time, now),
  )
  return (
    <span className="qv-reminder-countdown" data-time={countdown?.tone}>
      {countdown?.text ?? (isReminderSeriesPaused(reminder) ? 'Paused' : 'No next time')}
    </span>
  )
}

/** Returns whether the time has come but the reminder hasn't been delivered yet. */
export function useIsReminderOverdue(reminder: Reminder): boolean {
  const time = isReminderDelivered(reminder)
    ? undefined
    : parseTimeFromService(getNextReminderTime(reminder))?.getTime()
  return useClock(time === undefined ? null : 1000, (now) => time !== undefined && time <= now)
}

const DELIVERY_BADGES: Record<string, { label: string; tone: 'success' | 'info' | 'warning' }> = {
  both: { label: 'Chat + Email', tone: 'success' },
  internal: { label: 'Chat', tone: 'info' },
  email: { label: 'Email', tone: 'warning' },
}

export function ReminderDeliveryBadge({ type }: { type: string }) {
  const { label, tone } = DELIVERY_BADGES[type] ?? { label: 'Both', tone: 'success' }
  return <Badge tone={tone}>{label}</Badge>
}

interface RescheduleFormProps extends ReminderProps {
  saveLabel: string
  cancelLabel: string
}

/** Form for the new time of a one-time reminder. */
export function RescheduleReminderForm({
  reminder,
  panelState,
  saveLabel,
  cancelLabel,
}: RescheduleFormProps) {
  const { dateForm } = panelState
  const remindAt = useReminderFormText(dateForm)
  const isSaving = panelState.isSaving('date', reminder)
  const [rejectedTime, setRejectedTime] = useState<string>()
  // The error disappears as soon as the user changes the time.
  const isRejected = remindAt === rejectedTime
  return (
    <form
      className="qv-reminder-form"
      onSubmit={(event) => {
        event.preventDefault()
        if (remindAt < formatLocalIsoDateTime(new Date())) setRejectedTime(remindAt)
        else dateForm.save()
      }}
    >
      <TextField
        label="New date & time"
        type="datetime-local"
        required
        autoFocus
        readOnly={isSaving}
        assistantFieldName="rescheduleDate"
        error={isRejected ? TIME_HAS_PASSED_ERROR : null}
        value={remindAt}
        onChange={dateForm.setText}
      />
      <Button type="submit" tone="primary" busy={isSaving} disabled={!remindAt}>
        {saveLabel}
      </Button>
      <Button tone="quiet" disabled={isSaving} onClick={dateForm.close}>
        {cancelLabel}
      </Button>
    </form>
  )
}

/** Buttons to pause a recurring reminder or to skip its next occurrence. */
export function ReminderSeriesActions({
  reminder,
  panelState,
  skipLabel = 'Skip the next occurrence but keep the series',
  disabled,
}: ReminderProps & { skipLabel?: string; disabled?: boolean }) {
  const isSeriesPaused = isReminderSeriesPaused(reminder)
  return (
    <>
      <ProductivityRowAction
        icon={isSeriesPaused ? 'play' : 'pause'}
        label={isSeriesPaused ? 'Resume series' : 'Pause series'}
        busy={panelState.isSaving('pause', reminder)}
        disabled={disabled}
        onClick={() => void panelState.togglePause(reminder)}
      />
      {!isSeriesPaused && reminder.next_instance_id && (
        <ProductivityRowAction
          icon="skip"
          label={skipLabel}
          busy={panelState.isSaving('skip', reminder)}
          disabled={disabled}
          onClick={() => panelState.skipNext(reminder)}
        />
      )}
    </>
  )
}

/**
 * Returns the texts of the button and question for deleting a reminder. For a recurring reminder,
 * they say that all future occurrences are canceled.
 */
export const getReminderDeletionTexts = (reminder: Reminder) =>
  isRecurringSeries(reminder)
    ? {
        label: 'Cancel recurring series',
        question: 'Cancel this series and all future occurrences?',
        confirm: 'Yes, cancel series',
      }
    : { label: 'Delete reminder', question: 'Delete this reminder?', confirm: 'Yes, delete' }
