import { useForm } from '../../../kit/data/index.ts'
import { ActionError, Button, HintText, NumberField, SelectField } from '../../../kit/ui/index.ts'
import { addBudget } from '../requests.ts'
import { BUDGET_PERIODS, type BudgetPeriod } from '../time.ts'
import type { TimeTracking } from '../useTimeTracking.ts'
import { PROJECT_PICKER_TEXTS, WorkerOrProjectPicker } from '../WorkerOrProjectPicker.tsx'

interface BudgetDraft {
  project: string
  period: BudgetPeriod
  hours: number | null
}

const NEW_BUDGET: BudgetDraft = { project: '', period: 'all_time', hours: null }

/** Form for adding a budget. It stays open, so that the user can add several. */
export function NewHourBudgetForm({ timeTracking }: { timeTracking: TimeTracking }) {
  const { budgets, action, projectChoices } = timeTracking
  const form = useForm(
    NEW_BUDGET,
    async ({ project, period, hours }) => {
      await addBudget(project, hours ?? 0, period)
      await budgets.reload()
      return NEW_BUDGET
    },
    { createsRecord: true },
  )
  const { project, hours } = form.values
  return (
    <form className="qv-time-budget-new" aria-label="Add a Budget" onSubmit={form.submit}>
      <WorkerOrProjectPicker
        label="Budget project"
        {...form.field('project')}
        assistantFieldName="budgetProject"
        choices={projectChoices}
        {...PROJECT_PICKER_TEXTS}
      />
      <SelectField
        label="Budget period"
        options={BUDGET_PERIODS}
        {...form.field('period')}
        assistantFieldName="budgetPeriod"
      />
      <NumberField
        label="Budget hours"
        placeholder="Hrs"
        min={1}
        step="any"
        {...form.field('hours')}
        assistantFieldName="budgetHours"
      />
      <Button
        type="submit"
        tone="primary"
        busy={form.saving}
        disabled={action.busy || !project.trim() || hours === null}
      >
        Save
      </Button>
      <ActionError>{form.error}</ActionError>
      {timeTracking.projects.data && projectChoices.length === 0 && (
        <HintText>
          No project names found yet. Log some time on the Entries tab or{' '}
          <a href="/admin/projects/create">create a project</a> first.
        </HintText>
      )}
    </form>
  )
}
