import { useState } from 'react'
import { UnsavedInputContext, usePanelAdapter } from '../../../kit/context/index.ts'
import { reloadAndFindItem, patchLatestRecord, useForm } from '../../../kit/data/index.ts'
import {
  Button,
  confirmAction,
  EditForm,
  EmptyState,
  HintText,
  List,
  ListStatusMessages,
  NumberField,
  ProgressBar,
  RecordActions,
  ActionError,
  Row,
  Section,
  SelectField,
} from '../../../kit/ui/index.ts'
import { WorkerOrProjectPicker, PROJECT_PICKER_TEXTS } from '../WorkerOrProjectPicker.tsx'
import {
  addBudget,
  BUDGET_PERIODS,
  getBudgetPercentAndTone,
  changeBudget,
  removeBudget,
  type BudgetPeriod,
  type HourBudget,
} from '../time.ts'
import type { TimeTracking } from '../useTimeTracking.ts'

/** Lists how many hours are budgeted for each project, and how many of them are used. */
export function HourBudgets({ timeTracking }: { timeTracking: TimeTracking }) {
  const { budgets, budgetNavigation } = timeTracking
  return (
    <>
      <Section title="Add an hour budget" isCollapsedOnPhone toolGroup="work">
        <NewHourBudgetForm timeTracking={timeTracking} />
      </Section>
      <ListStatusMessages
        loadState={budgets}
        count={budgets.data?.length ?? 0}
        empty={
          <EmptyState
            icon="clock"
            title="No budgets set"
            text="Type a project name above and set an hour limit to start tracking budget usage."
          />
        }
      >
        <UnsavedInputContext value={budgetNavigation.inputTracker}>
          <List>
            {budgets.data?.map((budget) => (
              <HourBudgetRow
                key={budget.id}
                timeTracking={timeTracking}
                budget={budget}
                isEdited={budget.id === budgetNavigation.view}
                onEdit={() => budgetNavigation.show(budget.id)}
                onClose={() => budgetNavigation.leave(null)}
              />
            ))}
          </List>
        </UnsavedInputContext>
      </ListStatusMessages>
    </>
  )
}

interface BudgetDraft {
  project: string
  period: BudgetPeriod
  hours: number | null
}

const NEW_BUDGET: BudgetDraft = { project: '', period: 'all_time', hours: null }

function NewHourBudgetForm({ timeTracking }: { timeTracking: TimeTracking }) {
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
      {timeTracking.hasLoadedProjects && projectChoices.length === 0 && (
        <HintText>
          No project names found yet. Log some time on the Entries tab or{' '}
          <a href="/admin/projects/create">create a project</a> first.
        </HintText>
      )}
    </form>
  )
}

interface HourBudgetRowProps {
  timeTracking: TimeTracking
  budget: HourBudget
  isEdited: boolean
  onEdit: () => void
  onClose: () => void
}

function HourBudgetRow({ timeTracking, budget, isEdited, onEdit, onClose }: HourBudgetRowProps) {
  const { budgets, action } = timeTracking
  const { id, project_name, hours_used, budget_hours, percent_used, period } = budget
  const { percent, tone } = getBudgetPercentAndTone(budget)
  const isPeriodic = period && period !== 'all_time'
  const periodLabel = BUDGET_PERIODS.find(({ value }) => value === period)?.label
  const confirmAndRemoveBudget = () => {
    if (!confirmAction(`Remove the budget for "${project_name}"?`)) return
    void action.run(`budget ${id}`, project_name, async () => {
      await removeBudget(id)
      await budgets.reload()
    })
  }
  return (
    <Row
      className="qv-time-budget"
      title={project_name}
      note={
        <>
          {formatHours(hours_used)} / {formatHours(budget_hours)} ({percent_used}%)
          {isPeriodic && <b> · {periodLabel}</b>}
        </>
      }
      actions={
        !isEdited && (
          <RecordActions
            name={project_name}
            actions={[
              { icon: 'edit', label: 'Edit budget', onSelect: onEdit },
              {
                icon: 'delete',
                label: 'Delete budget',
                tone: 'danger',
                busy: action.isBusy(`budget ${id}`),
                onSelect: confirmAndRemoveBudget,
              },
            ]}
          />
        )
      }
      below={
        <div data-tone={tone}>
          <ProgressBar
            label={`Hours used for ${project_name}`}
            value={percent}
            text={`${percent_used}%`}
          />
          {isEdited && (
            <HourBudgetEditor timeTracking={timeTracking} budget={budget} onClose={onClose} />
          )}
        </div>
      }
    />
  )
}

type BudgetEditorProps = Pick<HourBudgetRowProps, 'timeTracking' | 'budget' | 'onClose'>

/** Formats a number of hours, for example as "4.56h". */
const formatHours = (hours: number) => `${Number(hours.toFixed(2))}h`

const getBudgetDraft = ({ period, budget_hours }: HourBudget) => ({
  period: period || ('all_time' as const),
  hours: Number(budget_hours) as number | null,
})

function HourBudgetEditor({ timeTracking, budget, onClose }: BudgetEditorProps) {
  const [saved] = useState(() => getBudgetDraft(budget))
  const form = useForm(
    saved,
    async (values, changed) => {
      await patchLatestRecord(
        async () =>
          getBudgetDraft(
            await reloadAndFindItem(timeTracking.budgets, (all) =>
              all.find(({ id }) => id === budget.id),
            ),
          ),
        changed,
        ({ hours, period }) => changeBudget(budget.id, hours ?? 0, period),
      )
      void timeTracking.budgets.reload()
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
