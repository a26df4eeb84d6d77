/*
 * Edits a draft of a goal, whether the goal exists already or is being created, and hands the
 * result to `onSave`. The draft lives in the form state, and the tracking type in it decides which
 * further fields are shown. Fields hidden by a change of type keep their values in the draft while
 * the user edits; the unit and numbers that don't apply are cleared only in the copy that is
 * saved.
 */
import { useState } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import {
  FieldGrid,
  FormFooter,
  NumberField,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { GoalLongField, Heading } from '../parts.tsx'
import type { Goal } from '../records.ts'
import {
  toGoalDraft,
  clearUnusedMetricFields,
  isGoalDraftComplete,
  type GoalDraft,
} from './draft.ts'
import { CUSTOM_UNIT, isPredefinedUnit, UNIT_OPTIONS } from './units.ts'

interface GoalEditorProps {
  /** The goal to edit, or null to create one. */
  goal: Goal | null
  /**
   * Awaited before the draft counts as saved; what it resolves to is ignored.
   */
  onSave: (fields: GoalDraft) => Promise<unknown>
  onSaved: () => void
  onClose: () => void
}

/** Form for the name of a goal and how its progress is tracked. */
export function GoalEditor({ goal, onSave, onSaved, onClose }: GoalEditorProps) {
  // Saving is blocked while the user dictates the outcome, so that a half-finished text isn't
  // saved.
  const [isDictating, setDictating] = useState(false)
  const saveGoalDraft = async (draft: GoalDraft) => {
    // The cleared copy goes to `onSave`, but the draft itself is returned. A user who typed "kg"
    // and 80 and then switched to "Notes only" saves no unit or numbers, yet the returned draft
    // still has them.
    await onSave(clearUnusedMetricFields(draft))
    return draft
  }
  // Without a goal, the draft starts with empty texts, tracking type 'none' and null for both
  // numbers.
  const form = useForm(toGoalDraft(goal), saveGoalDraft, { onSaved })
  // The unit on the first render decides how the unit is entered at first: '' and 'kg' are listed,
  // so the list is used alone, while a unit such as 'miles' isn't and opens the text field too.
  const { tracking_type, metric_unit } = form.values
  // Whether the user enters their own unit instead of choosing one from the list. This can't be
  // derived from the text: while the user types "deals a month", it equals the listed unit "deals"
  // for a moment.
  const [hasCustomUnit, setHasCustomUnit] = useState(!isPredefinedUnit(metric_unit))
  return (
    <form className="qv-goal-editor" onSubmit={form.submit}>
      <Heading
        helpTitle="About setting goals"
        help="Give your goal a name. Add an outcome, date or measurement if useful. You can also create and manage goals by talking to Quorvin in chat."
      >
        {goal ? 'Edit goal' : 'What do you want to achieve?'}
      </Heading>
      <TextField label="Goal name" maxLength={200} autoFocus {...form.field('title')} />
      <GoalLongField
        label="Desired outcome"
        maxLength={4000}
        onDictatingChange={setDictating}
        {...form.field('outcome')}
      />
      <TextField
        label="Target date (optional)"
        type="date"
        className="qv-goal-date-field"
        {...form.field('target_date')}
      />
      <Heading
        helpTitle="About tracking types"
        help="Notes only keeps written updates and steps. Number tracks one value, such as dollars, pounds or sessions. Starting value and target allow a percentage. Text or reading stores entries such as 150/120 exactly, with dated history. Explicit blood-pressure pairs can also show separate systolic and diastolic charts. Changing type preserves earlier entries in history and starts a new current reading."
      >
        How to track progress
      </Heading>
      <SelectField
        label="Tracking type"
        options={[
          { value: 'none', label: 'Notes only' },
          { value: 'number', label: 'Number' },
          { value: 'text', label: 'Text or reading' },
        ]}
        {...form.field('tracking_type')}
      />
      {tracking_type === 'text' && (
        <TextField
          label="Written target (optional)"
          help="Save entries such as 150/120 or “Finished chapter 3” in your update history."
          maxLength={500}
          {...form.field('text_target')}
        />
      )}
      {tracking_type === 'number' && (
        <FieldGrid columns={2}>
          <SelectField
            label="Unit"
            options={UNIT_OPTIONS}
            {...form.field('metric_unit')}
            value={hasCustomUnit ? CUSTOM_UNIT : metric_unit}
            onChange={(unit) => {
              // Both updates are needed. Choosing "Custom unit" shows the text field and stores
              // `CUSTOM_UNIT` as a placeholder, which that field displays as empty and
              // `isGoalDraftComplete` rejects, so the goal can't be saved yet. Typing "miles"
              // replaces the placeholder, and emptying the field restores it. Choosing 'kg' hides
              // the text field and stores 'kg' directly.
              setHasCustomUnit(unit === CUSTOM_UNIT)
              form.change({ metric_unit: unit })
            }}
          />
          {hasCustomUnit ? (
            <TextField
              label="Custom unit name"
              maxLength={60}
              value={metric_unit === CUSTOM_UNIT ? '' : metric_unit}
              onChange={(unit) => form.change({ metric_unit: unit || CUSTOM_UNIT })}
            />
          ) : (
            <span />
          )}
          <NumberField
            label="Starting value (optional)"
            step="any"
            {...form.field('metric_start')}
          />
          <NumberField
            label="Target value (optional)"
            step="any"
            {...form.field('metric_target')}
          />
        </FieldGrid>
      )}
      <FormFooter
        form={form}
        saveLabel="Save goal"
        canSave={isGoalDraftComplete(form.values) && !isDictating}
        onCancel={onClose}
      />
    </form>
  )
}
