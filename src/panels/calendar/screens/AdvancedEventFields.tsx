import { FieldGrid, SelectField, TextAreaField, TextField } from '../../../kit/ui/index.ts'
import {
  getLinkedRecordName,
  type CalendarEventDraft,
  type CalendarWorkspace,
  type LinkKind,
} from '../calendarRecords.ts'

interface AdvancedFieldsProps {
  workspace: CalendarWorkspace
  values: CalendarEventDraft
  change: (part: Partial<CalendarEventDraft>) => void
  readOnly: boolean | undefined
}

/** Fields for the notes, the repetition and the linked record of an event. */
export function AdvancedEventFields({ workspace, values, change, readOnly }: AdvancedFieldsProps) {
  const { recurrence, link_kind: kind, link_id } = values
  const choices = { project: workspace.projects, goal: workspace.goals, plan: workspace.plans }
  return (
    <>
      <TextAreaField
        label="Notes"
        readOnly={readOnly}
        value={values.description}
        onChange={(description) => change({ description })}
      />
      <FieldGrid columns={2}>
        <SelectField
          label="Repeat"
          readOnly={readOnly}
          options={REPEATS}
          value={recurrence.frequency}
          onChange={(frequency) => change({ recurrence: { ...recurrence, frequency } })}
        />
        {recurrence.frequency !== 'none' && (
          <TextField
            label="Repeat until"
            readOnly={readOnly}
            type="date"
            required
            value={recurrence.until}
            onChange={(until) => change({ recurrence: { ...recurrence, until } })}
          />
        )}
        <SelectField
          label="Link to"
          readOnly={readOnly}
          options={LINKS}
          value={kind}
          onChange={(link_kind) => change({ link_kind, link_id: null })}
        />
        {kind && (
          <SelectField
            label={`Choose ${kind}`}
            readOnly={readOnly}
            required
            options={[
              { value: '', label: 'Choose…' },
              ...choices[kind].map((it) => ({
                value: String(it.id),
                label: getLinkedRecordName(it),
              })),
            ]}
            help={choices[kind].length === 0 && `Create a ${kind} first.`}
            value={link_id ?? ''}
            onChange={(next) => change({ link_id: next || null })}
          />
        )}
      </FieldGrid>
      <p className="qv-field-help">
        Linked events are time blocks. They do not change a goal, plan or project due date. Personal
        goal and plan links stay on personal calendars.
      </p>
    </>
  )
}

const REPEATS: { value: CalendarEventDraft['recurrence']['frequency']; label: string }[] = [
  { value: 'none', label: 'Does not repeat' },
  { value: 'daily', label: 'Daily' },
  { value: 'weekly', label: 'Weekly' },
]

const LINKS: { value: LinkKind | null; label: string }[] = [
  { value: null, label: 'No link' },
  { value: 'project', label: 'Project' },
  { value: 'goal', label: 'Goal' },
  { value: 'plan', label: 'Plan' },
]
