import type { Form } from '../../../kit/data/index.ts'
import { FieldGrid, Section, SelectField, SelectMenu, TextField } from '../../../kit/ui/index.ts'
import { formatEntrySchedule } from '../dates.ts'
import { isTextEntryType, PLAN_WEEKDAYS } from '../kinds.ts'
import type { PlanItem } from '../entryRecords.ts'
import type { EntryDraft } from './entryDraft.ts'
import type { WeekdayMove } from './useMoveEntryToWeekday.ts'

interface EntryScheduleProps {
  form: Form<EntryDraft>
  /** The saved entry, or null for a new one. */
  item: PlanItem | null
  weekdayMove: WeekdayMove
}

/**
 * Fields for the weekday, date and time of an entry, and a menu that moves a saved entry to another
 * weekday immediately.
 */
export function EntryScheduleSection({ form, item, weekdayMove }: EntryScheduleProps) {
  const { values, saving, change } = form
  /** The assistant knows the fields by names that start with "itemForm." */
  const getFieldProps = (name: 'weekday' | 'item_date' | 'item_time') => ({
    ...form.field(name),
    assistantFieldName: `itemForm.${name}`,
  })
  const changeWeekdayField = (weekday: string) => change({ weekday })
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
          onChange={(newWeekday) =>
            weekdayMove.moveEntryToWeekday(item, newWeekday, changeWeekdayField)
          }
          disabled={saving}
          busy={weekdayMove.isMoving}
          options={item.weekday ? PLAN_WEEKDAYS : [NO_WEEKDAY, ...PLAN_WEEKDAYS]}
          help="Moves immediately and reorders the plan."
        />
      )}
    </Section>
  )
}

const NO_WEEKDAY = { value: '', label: 'Move this item to…', disabled: true }
