/*
 * Edits the schedule of a whole series on a draft that the caller owns through `form`; nothing is
 * stored here. The start field and `ReminderScheduleEditor` both change that draft, and submitting
 * hands over to `form.submit`. The start is cut to 16 characters for the input, so
 * "2026-12-23T08:30:00" is shown as "2026-12-23T08:30".
 */
import type { Form } from '../../kit/data/index.ts'
import { ActionError, Button, TextField, Toolbar } from '../../kit/ui/index.ts'
import { ReminderScheduleEditor } from './ReminderScheduleEditor.tsx'
import type { ReminderSchedule } from './schedule.ts'

interface SeriesScheduleFormProps {
  form: Form<ReminderSchedule>
  /**
   * Blocks only saving. Cancel stays available unless a save is running.
   */
  isDisabled: boolean
  onClose: () => void
}

/** Form for the schedule of a recurring reminder. */
export const SeriesScheduleForm = ({ form, isDisabled, onClose }: SeriesScheduleFormProps) => (
  <form onSubmit={form.submit} aria-label="Recurring schedule">
    <TextField
      label="Start date and time"
      type="datetime-local"
      required
      {...form.field('start')}
      assistantFieldName="schedule.start"
      value={form.values.start.slice(0, 16)}
    />
    <ReminderScheduleEditor value={form.values} onChange={form.change} />
    <p className="qv-field-help">
      Saving replaces future occurrences of this series. Delivered history stays.
    </p>
    <ActionError>{form.error}</ActionError>
    <Toolbar>
      <Button
        type="submit"
        tone="primary"
        busy={form.saving}
        disabled={isDisabled || !form.values.start}
      >
        Save schedule
      </Button>
      <Button
        disabled={form.saving}
        onClick={() => {
          // The draft belongs to the caller, so closing alone wouldn't drop the edits.
          form.discard()
          onClose()
        }}
      >
        Cancel
      </Button>
    </Toolbar>
  </form>
)
