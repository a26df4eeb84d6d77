/*
 * Saves either a plain note or a reading with an optional note; whether the value field is empty
 * decides which. When a plan log supplies the readings, the entry also carries a unit and a time,
 * and a button lets the user track in the goal again. The default values come from the goal and
 * from `now`, and the handler of the value field puts them back when the reading is removed.
 */
import { useState } from 'react'
import {
  Button,
  confirmAction,
  FieldGrid,
  Hint,
  NumberField,
  Refusal,
  TextField,
} from '../../../kit/ui/index.ts'
import { localDateTime, utcOf } from '../../../lib/time.ts'
import { GoalLongField, Heading } from '../parts.tsx'
import { useGoalForm, type OpenGoal } from '../useOpenGoal.ts'

const TRACK_HERE =
  'Track new readings directly in Goals? Your Plan and all existing log entries will stay where they are.'

/** Form for a progress note or a reading. */
export function CheckIn({ open }: { open: OpenGoal }) {
  const { goal, action, isTyped } = open
  const { source, tracking, metric_unit } = goal
  // Held in state so that the default time stays the same from one render to the next. It is
  // renewed after each successful save.
  const [now, setNow] = useState(() => localDateTime(new Date()))
  const [isSpeaking, setSpeaking] = useState(false)
  // With a plan log, or with text tracking, the reading remains a string and is entered in a text
  // field.
  const isNumber = !source && tracking !== 'text'
  // A goal without a plan log that isn't tracked as text needs a unit to take readings. If it has
  // none, the form offers the note alone.
  const hasReading = source !== null || tracking === 'text' || metric_unit !== ''
  // The unit of the log's latest reading wins over the goal's: with "kg" in the log and "lb" in
  // the goal, the field starts with "kg". Without a latest reading it starts with "lb".
  const empty = {
    note: '',
    value: '',
    unit: source?.latest?.unit || metric_unit,
    recorded_at: now,
  }
  // A value of "72.5" is sent as the number 72.5 if the goal tracks numbers here, and as text
  // otherwise. An empty note is replaced by a standard sentence for readings. Unit and time are
  // added only for a plan log.
  const record = async ({ note, value, unit, recorded_at }: typeof empty) => {
    if (value === '') await open.act('note', { note }, 'update')
    else
      await open.act(
        'progress',
        {
          value: isNumber ? Number(value) : value,
          note: note || 'Progress reported by you.',
          ...(source && { recorded_at: utcOf(recorded_at), unit }),
        },
        'update',
      )
    // Not reached if the request throws, so a failed save leaves the default time as it was.
    setNow(localDateTime(new Date()))
  }
  const form = useGoalForm(open, 'update', empty, record, { adds: true })
  const { note, value, recorded_at } = form.values
  // A plan log has to accept new entries, and the entered time has to be convertible to UTC. An
  // emptied time field therefore blocks a reading, but not a note on its own.
  const canRecord = !source || (source.can_add && utcOf(recorded_at) !== null)
  // A note of spaces alone can't be saved, whereas a reading may go without a note.
  const canSave = !isSpeaking && !action.busy && (value === '' ? note.trim() !== '' : canRecord)
  const reading = {
    ...form.field('value'),
    // The unit and the time are only displayed with a reading, so they are reset together with it.
    onChange(typed: string) {
      // Typing "72" passes through two cases: "7" starts the reading and sets its time to the
      // current moment, then "72" changes the value alone, so a time corrected in between is kept.
      // Deleting the value restores the default unit and time but leaves the note.
      if (typed === '') form.change({ ...empty, note })
      else if (value === '') form.change({ value: typed, recorded_at: localDateTime(new Date()) })
      else form.change({ value: typed })
    },
  }
  return (
    <form className="qv-goal-form" onSubmit={form.submit}>
      <Heading
        about="Choose simple tracking or a Plan"
        help="Use Goals alone for quick readings and notes. Use a Plan when you want activities, schedules and a detailed log together. A Plan can also stand alone. Under Connections, choose a Plan log only when you want it to supply this Goal’s readings."
      >
        {source ? 'Track in your Plan log' : 'Track here in Goals'}
      </Heading>
      {source ? (
        <div>
          <Button
            size="small"
            disabled={action.busy || isTyped}
            onClick={() =>
              confirmAction(TRACK_HERE) &&
              open.runAction('link', {
                kind: 'plan',
                resource_id: String(source.plan_id),
                relationship: 'support',
              })
            }
          >
            Track here instead
          </Button>
        </div>
      ) : (
        <Hint>
          A quick reading or note is enough. Add a Plan under Connections when you want to organize
          more work around this goal.
        </Hint>
      )}
      {hasReading &&
        (isNumber ? (
          <NumberField inText label={`Current value (${metric_unit})`} step="any" {...reading} />
        ) : (
          <TextField
            label={source ? 'Reading to add to your Plan log' : 'Current entry or reading'}
            maxLength={500}
            {...reading}
          />
        ))}
      {source && value !== '' && (
        <FieldGrid columns={2}>
          <TextField label="Reading unit (optional)" maxLength={60} {...form.field('unit')} />
          <TextField
            label="Reading recorded"
            type="datetime-local"
            {...form.field('recorded_at')}
          />
        </FieldGrid>
      )}
      <GoalLongField
        label="Progress note"
        maxLength={1000}
        onBusy={setSpeaking}
        {...form.field('note')}
      />
      <Refusal>{form.error}</Refusal>
      <div>
        <Button type="submit" tone="primary" busy={form.saving} disabled={!canSave}>
          Save update
        </Button>
      </div>
    </form>
  )
}
