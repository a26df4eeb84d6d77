import type { Form } from '../../../kit/data/index.ts'
import { FieldGrid, Section, SelectField, SelectMenu, TextField } from '../../../kit/ui/index.ts'
import { isTextEntryType, PLAN_WEEKDAYS } from '../kinds.ts'
import { formatEntrySchedule } from '../nodes.ts'
import type { PlanItem } from '../records.ts'
import type { EntryDraft } from './draft.ts'

interface EntryScheduleProps {
  form: Form<EntryDraft>
  /** The saved entry, or null for a new one. */
  item: PlanItem | null
  isMoving: boolean
  /** Called when the user moves the saved entry to another weekday without saving the form. */
  onMove: (weekday: string) => void
}

/** Fields for the weekday, date and time of an entry. */
export function EntryScheduleSection({ form, item, isMoving, onMove }: EntryScheduleProps) {
  const { values, saving } = form
  return (
    <Section title="Schedule" icon="calendar" hint={formatEntrySchedule(values)}>
      <FieldGrid columns={3}>
        <SelectField
          label="Weekday"
          options={[{ value: '', label: '—' }, ...PLAN_WEEKDAYS]}
          {...form.field('weekday')}
          field="itemForm.weekday"
        />
        <TextField
          label="Date"
          type="date"
          {...form.field('item_date')}
          field="itemForm.item_date"
        />
        <TextField
          label="Time"
          placeholder="e.g. 6:00 PM"
          {...form.field('item_time')}
          field="itemForm.item_time"
        />
      </FieldGrid>
      {item && !isTextEntryType(values.type) && (
        <SelectMenu
          label="Move to weekday"
          value={item.weekday}
          onChange={onMove}
          disabled={saving}
          busy={isMoving}
          options={item.weekday ? PLAN_WEEKDAYS : [NO_WEEKDAY, ...PLAN_WEEKDAYS]}
          help="Moves immediately and reorders the plan."
        />
      )}
    </Section>
  )
}

const NO_WEEKDAY = { value: '', label: 'Move this item to…', disabled: true }
