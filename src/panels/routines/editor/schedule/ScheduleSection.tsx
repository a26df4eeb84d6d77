import { bindFields, useStore } from '../../../../kit/data/index.ts'
import {
  Button,
  Chip,
  Chips,
  FieldGrid,
  HelpPopover,
  HintText,
  Notice,
  RadioField,
  SelectField,
  TextField,
  TimeZoneField,
} from '../../../../kit/ui/index.ts'
import { useRoutineFieldError, useRoutineFormFields } from '../routineStoreHooks.ts'
import { EditorSection, AvailableAfterCreation, type SharedEditorProps } from '../EditorSection.tsx'
import { FREQUENCIES } from './cron.ts'
import {
  getScheduleChangesWithCron,
  describeRoutineSchedule,
  getFrequencyChanges,
  type Trigger,
} from './schedule.ts'

// The values of `assistantFieldName` are agreed with the service. They look like code, but are
// never evaluated.
const TRIGGERS = [
  { value: 'chat', label: 'Only when I ask', assistantFieldName: "form.trigger_type === 'chat'" },
  {
    value: 'schedule',
    label: 'On a schedule',
    assistantFieldName: "form.trigger_type === 'schedule'",
  },
  {
    value: 'manual',
    label: 'When I click Run',
    assistantFieldName: "form.trigger_type === 'manual'",
  },
] as const

const MINUTES = [0, 15, 30, 45].map((minute) => ({
  value: minute,
  label: minute === 0 ? ':00 (top of hour)' : `:${minute}`,
}))
const MONTH_DAYS = Array.from({ length: 31 }, (_, at) => ({
  value: at + 1,
  label: String(at + 1),
}))
const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat']

/** Lets the user choose what starts the routine, such as a schedule or a phrase in the chat. */
export function ScheduleSection({ routineStore, personaName }: SharedEditorProps) {
  const { trigger_type, routine_mode } = useRoutineFormFields(
    routineStore,
    'trigger_type',
    'routine_mode',
  )
  return (
    <EditorSection title={`When should ${personaName} do this?`}>
      <RadioField
        label="What starts it"
        hideLabel
        options={TRIGGERS}
        error={useRoutineFieldError(routineStore, 'trigger_type')}
        value={trigger_type}
        onChange={(type) => routineStore.changeForm({ trigger_type: type })}
      />
      {trigger_type === 'schedule' && <RoutineScheduleFields routineStore={routineStore} />}
      {trigger_type === 'chat' &&
        (routine_mode === 'compare' ? (
          <AvailableAfterCreation label={getTriggerPhrasesLabel(personaName)} />
        ) : (
          <TriggerPhrasesField routineStore={routineStore} personaName={personaName} />
        ))}
    </EditorSection>
  )
}

function RoutineScheduleFields({ routineStore }: Pick<SharedEditorProps, 'routineStore'>) {
  const schedule = useRoutineFormFields(
    routineStore,
    'trigger_type',
    'schedule_frequency',
    'schedule_time',
    'schedule_days',
    'schedule_hourly_minute',
    'schedule_start_date',
    'schedule_month_day',
    'schedule_timezone',
    'schedule_cron',
    'trigger_aliases',
    'custom_trigger',
  )
  const error = useRoutineFieldError(routineStore, 'trigger_cron')
  const changeSchedule = (part: Partial<Trigger>) =>
    routineStore.changeForm((form) => getScheduleChangesWithCron(form, part))
  const { schedule_frequency: frequency, schedule_days: days } = schedule
  const hasTimeZone = frequency === 'biweekly' || frequency === 'monthly'
  const getFieldProps = bindFields(schedule, changeSchedule)
  return (
    <>
      {schedule.custom_trigger && (
        <Notice>
          This routine has a custom schedule: {schedule.schedule_cron}. It stays in effect until you
          choose a new one here.
        </Notice>
      )}
      <FieldGrid columns={2}>
        <SelectField
          label="How often"
          assistantFieldName="form.schedule_frequency"
          options={FREQUENCIES}
          error={error}
          value={frequency}
          onChange={(newFrequency) =>
            changeSchedule(
              getFrequencyChanges(newFrequency, schedule, routineStore.getState().savedForm),
            )
          }
        />
        {frequency === 'hourly' ? (
          <SelectField
            label="At what minute"
            options={MINUTES}
            {...getFieldProps('schedule_hourly_minute')}
            assistantFieldName="form.schedule_hourly_minute"
          />
        ) : (
          <TextField
            type="time"
            label="What time"
            {...getFieldProps('schedule_time')}
            assistantFieldName="form.schedule_time"
          />
        )}
        {frequency === 'biweekly' && (
          <TextField
            type="date"
            label="First run date"
            help="Repeats every 14 days from the first run date."
            {...getFieldProps('schedule_start_date')}
            assistantFieldName="form.schedule_start_date"
          />
        )}
        {frequency === 'monthly' && (
          <SelectField
            label="Day of the month"
            options={MONTH_DAYS}
            help="If that date is missing in a shorter month, runs on the last day."
            {...getFieldProps('schedule_month_day')}
            assistantFieldName="form.schedule_month_day"
          />
        )}
        {hasTimeZone && (
          <TimeZoneField
            label="Schedule timezone"
            {...getFieldProps('schedule_timezone')}
            assistantFieldName="form.schedule_timezone"
          />
        )}
      </FieldGrid>
      {frequency === 'weekly' && (
        <Chips role="group" aria-label="What days">
          {WEEKDAYS.map((name, day) => (
            <Chip
              key={name}
              label={name}
              pressed={days.includes(day)}
              onClick={() =>
                changeSchedule({
                  schedule_days: days.includes(day)
                    ? days.filter((other) => other !== day)
                    : [...days, day],
                })
              }
            />
          ))}
        </Chips>
      )}
      <HintText>
        <code>{describeRoutineSchedule(schedule)}</code>
      </HintText>
    </>
  )
}

const getTriggerPhrasesLabel = (personaName: string) => `What should ${personaName} listen for?`

/** Lets the user edit the phrases that start the routine when they are used in the chat. */
function TriggerPhrasesField({ routineStore, personaName }: SharedEditorProps) {
  const { trigger_aliases: phrases } = useRoutineFormFields(routineStore, 'trigger_aliases')
  const phraseInput = useStore(routineStore, (state) => state.phraseInput)
  return (
    <>
      <div className="qv-routine-id-field">
        <TextField
          label={getTriggerPhrasesLabel(personaName)}
          assistantFieldName="aliasDraft"
          placeholder="e.g. check my stocks"
          help={
            <HelpPopover expandsInPlace className="qv-auto-help">
              <p>
                Trigger phrases {personaName} will recognize in chat to run this routine. &quot;Run
                my &lt;routine name&gt;&quot; always works too.
              </p>
            </HelpPopover>
          }
          error={useRoutineFieldError(routineStore, 'trigger_aliases')}
          value={phraseInput}
          onChange={routineStore.setPhraseInput}
          // Also add the phrase if the user leaves the field without clicking "Add".
          onBlur={routineStore.addPhrase}
          onKeyDown={(event) => {
            if (event.key !== 'Enter') return
            event.preventDefault()
            routineStore.addPhrase()
          }}
        />
        <Button icon="add" onClick={routineStore.addPhrase}>
          Add
        </Button>
      </div>
      {phrases.length > 0 && (
        <Chips role="group" aria-label="Trigger phrases">
          {phrases.map((phrase) => (
            <Chip
              key={phrase}
              label={phrase}
              onRemove={() =>
                routineStore.changeForm({
                  trigger_aliases: phrases.filter((other) => other !== phrase),
                })
              }
            />
          ))}
        </Chips>
      )}
    </>
  )
}
