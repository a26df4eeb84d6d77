import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { patchLatestRecord, reloadAndFindItem, useForm } from '../../../kit/data/index.ts'
import { EditForm, NumberField, SelectField } from '../../../kit/ui/index.ts'
import { changeBudget } from '../requests.ts'
import { BUDGET_PERIODS, type HourBudget } from '../time.ts'
import type { TimeTracking } from '../useTimeTracking.ts'

interface BudgetEditorProps {
  timeTracking: TimeTracking
  budget: HourBudget
  onClose: () => void
}

/** Form for changing the hours and the period of a budget. */
export function HourBudgetEditor({ timeTracking, budget, onClose }: BudgetEditorProps) {
  const { budgets } = timeTracking
  const [draftAtOpening] = useState(() => getBudgetDraft(budget))
  const loadLatestDraft = async () =>
    getBudgetDraft(
      await reloadAndFindItem(budgets, (all) => all.find(({ id }) => id === budget.id)),
    )
  const form = useForm(
    draftAtOpening,
    async (values, changed) => {
      await patchLatestRecord({
        loadLatest: loadLatestDraft,
        changes: changed,
        save: ({ hours, period }) => changeBudget(budget.id, hours ?? 0, period),
      })
      void budgets.reload()
      return values
    },
    { onSaved: onClose },
  )
  usePanelAdapter({ dirty: true })
  return (
    <EditForm
      form={form}
      label={`Edit the budget for ${budget.project_name}`}
      canSave={form.values.hours !== null}
      onCancel={onClose}
    >
      <SelectField
        label="Budget period"
        options={BUDGET_PERIODS}
        {...form.field('period')}
        assistantFieldName="editBudgetPeriod"
      />
      <NumberField
        label="Budget hours"
        min={1}
        step="any"
        autoFocus
        {...form.field('hours')}
        assistantFieldName="editBudgetHours"
      />
    </EditForm>
  )
}

const getBudgetDraft = ({ period, budget_hours }: HourBudget) => ({
  period: period || ('all_time' as const),
  hours: Number(budget_hours) as number | null,
})
