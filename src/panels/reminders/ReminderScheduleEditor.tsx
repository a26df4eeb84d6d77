import {
  CheckboxGroupField,
  FieldGrid,
  FieldGroup,
  NumberField,
  Section,
  SelectField,
  TextField,
  TimeZoneField,
} from '../../kit/ui/index.ts'
import {
  FREQUENCIES,
  MISSED_OPTIONS,
  MONTH_MODES,
  ORDINALS,
  WEEKDAYS,
  type ReminderSchedule,
} from './schedule.ts'

interface EditorProps {
  value: ReminderSchedule
  onChange: (value: ReminderSchedule) => void
  readOnly?: boolean
}

/** Returns the props that connect an input field to one property of the schedule. */
type GetFieldProps = <Name extends keyof ReminderSchedule>(
  name: Name,
) => {
  assistantFieldName: string
  value: ReminderSchedule[Name]
  onChange: (next: ReminderSchedule[Name]) => void
}

/** Input fields for when a reminder is repeated. The surrounding form validates the numbers. */
export function ReminderScheduleEditor({ value, onChange, readOnly }: EditorProps) {
  const field: GetFieldProps = (name) => ({
    assistantFieldName: `schedule.${name}`,
    value: value[name],
    onChange: (next) => onChange({ ...value, [name]: next }),
  })
  const { frequency } = value
  const isRepeating = frequency !== 'once'
  return (
    <FieldGroup label="Repeat and timing" className="qv-reminder-schedule" readOnly={readOnly}>
      <FieldGrid columns={2}>
        <SelectField label="Repeat" options={FREQUENCIES} {...field('frequency')} />
        {isRepeating && (
          <NumberField
            label="Every"
            required
            min={1}
            max={366}
            help={`${frequency} — use 2 weeks for every other week, or 6 months for twice a year.`}
            {...field('interval')}
          />
        )}
        <TimeZoneField
          help="The start date and time use this zone. Travel does not change it. Edit the schedule to choose another zone."
          {...field('timezone')}
        />
        <SelectField label="If delivery is late" options={MISSED_OPTIONS} {...field('missed')} />
        {isRepeating && (
          <CheckboxGroupField
            className="qv-field-wide"
            label={
              frequency === 'weeks'
                ? 'Days (unchecked uses the start weekday)'
                : 'Days (unchecked applies no weekday restriction)'
            }
            options={WEEKDAYS}
            {...field('weekdays')}
          />
        )}
        {frequency === 'months' && <MonthPattern value={value} field={field} />}
        {frequency === 'years' && (
          <p className="qv-field-wide qv-field-help">
            A February 29 yearly reminder fires March 1 in non-leap years.
          </p>
        )}
        {isRepeating && (
          <>
            <OptionalField label="End date (optional)" type="date" {...field('end')} />
            <NumberField
              label="Occurrence limit (optional)"
              min={1}
              max={100_000}
              {...field('max_count')}
            />
            <TimeWindows field={field} />
          </>
        )}
      </FieldGrid>
      <p className="qv-field-help">
        Chat and email are available. SMS is suspended; location-based reminders are unavailable.
      </p>
    </FieldGroup>
  )
}

interface PartProps {
  field: GetFieldProps
}

const MonthPattern = ({ value, field }: PartProps & Pick<EditorProps, 'value'>) => (
  <>
    <SelectField label="Monthly pattern" options={MONTH_MODES} {...field('month_mode')} />
    {value.month_mode === 'day' && (
      <NumberField label="Day" required min={1} max={31} {...field('month_day')} />
    )}
    {value.month_mode === 'nth' && (
      <>
        <SelectField label="Which" options={ORDINALS} {...field('ordinal')} />
        <SelectField label="Weekday" options={WEEKDAYS} {...field('weekday')} />
      </>
    )}
    <p className="qv-field-wide qv-field-help">
      New monthly schedules skip a month without the chosen day or fifth weekday. Existing schedules
      keep their current dates until you edit them.
    </p>
  </>
)

const TimeWindows = ({ field }: PartProps) => (
  <Section title="Active window and quiet hours" className="qv-field-wide" hidesTitleFromAssistant>
    <p className="qv-field-help">
      Only scheduled occurrences inside the active window and outside quiet hours fire. Windows can
      cross midnight; the end is excluded.
    </p>
    <FieldGroup label="Active window (optional)">
      <OptionalField label="From" type="time" {...field('active_start')} />
      <OptionalField label="Until" type="time" {...field('active_end')} />
    </FieldGroup>
    <FieldGroup label="Quiet hours (optional)">
      <OptionalField label="From" type="time" {...field('quiet_start')} />
      <OptionalField label="Until" type="time" {...field('quiet_end')} />
    </FieldGroup>
  </Section>
)

interface OptionalFieldProps {
  label: string
  type: 'date' | 'time'
  assistantFieldName: string
  value: string | null
  onChange: (value: string | null) => void
}

const OptionalField = ({ onChange, ...rest }: OptionalFieldProps) => (
  <TextField {...rest} onChange={(text) => onChange(text || null)} />
)
