import { useStableCallback, type Form } from '../../../kit/data/index.ts'
import {
  FieldGrid,
  Section,
  SelectField,
  SelectMenu,
  TextField,
  type ShowToast,
} from '../../../kit/ui/index.ts'
import { isTextEntryType, PLAN_WEEKDAYS } from '../kinds.ts'
import { formatEntrySchedule } from '../nodes.ts'
import type { PlanItem } from '../records.ts'
import type { EntryDraft } from './entryDraft.ts'
import type { WeekdayMove } from './useMoveEntryToWeekday.ts'

interface EntryScheduleProps {
  form: Form<EntryDraft>
  /** The saved entry, or null for a new one. */
  item: PlanItem | null
  weekdayMove: WeekdayMove
  toast: ShowToast
}

/**
 * Fields for the weekday, date and time of an entry, and a menu that moves a saved entry to another
 * weekday immediately.
 */
export function EntryScheduleSection({ form, item, weekdayMove, toast }: EntryScheduleProps) {
  const { values, saving } = form
  /** The assistant knows the fields by names that start with "itemForm." */
  const getFieldProps = (name: 'weekday' | 'item_date' | 'item_time') => ({
    ...form.field(name),
    field: `itemForm.${name}`,
  })
  const moveToWeekday = useMoveToWeekday({ form, weekdayMove, toast })
  return (
    <Section title="Schedule" icon="calendar" hint={formatEntrySchedule(values)}>
      <FieldGrid columns={3}>
        <SelectField
          label="Weekday"
          options={[{ value: '', label: '—' }, ...PLAN_WEEKDAYS]}
          {...getFieldProps('weekday')}
        />
        <TextField label="Date" type="date" {...getFieldProps('item_date')} />
        <TextField label="Time" placeholder="e.g. 6:00 PM" {...getFieldProps('item_time')} />
      </FieldGrid>
      {item && !isTextEntryType(values.type) && (
        <SelectMenu
          label="Move to weekday"
          value={item.weekday}
          onChange={(weekday) => moveToWeekday(item, weekday)}
          disabled={saving}
          busy={weekdayMove.isMoving}
          options={item.weekday ? PLAN_WEEKDAYS : [NO_WEEKDAY, ...PLAN_WEEKDAYS]}
          help="Moves immediately and reorders the plan."
        />
      )}
    </Section>
  )
}

/**
 * Returns the function that moves a saved entry to another weekday. The "Weekday" field of the form
 * changes twice: before the move, it's reset to the saved weekday, and afterwards, it shows the new
 * one.
 */
function useMoveToWeekday({
  form,
  weekdayMove,
  toast,
}: Pick<EntryScheduleProps, 'form' | 'weekdayMove' | 'toast'>) {
  const { saving, change } = form
  const showNewWeekday = useStableCallback((weekday: string) => {
    // If a save has been waiting for the move, it already includes the new weekday.
    if (!saving) change({ weekday })
  })
  return (savedItem: PlanItem, weekday: string) => {
    // The move replaces what the user may have selected in the field, so discard that.
    change({ weekday: savedItem.weekday })
    void weekdayMove.moveEntryToWeekday(savedItem, weekday, () => {
      showNewWeekday(weekday)
      toast(`Moved to ${weekday}.`)
    })
  }
}

const NO_WEEKDAY = { value: '', label: 'Move this item to…', disabled: true }
