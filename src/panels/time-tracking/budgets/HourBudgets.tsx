import { UnsavedInputContext } from '../../../kit/context/index.ts'
import {
  confirmAction,
  EmptyState,
  List,
  ListOrStatus,
  ProgressBar,
  RecordActions,
  Row,
  Section,
} from '../../../kit/ui/index.ts'
import { getBudgetPercentAndTone } from '../display.ts'
import { removeBudget } from '../requests.ts'
import { BUDGET_PERIODS, type HourBudget } from '../time.ts'
import type { TimeTracking } from '../useTimeTracking.ts'
import { HourBudgetEditor } from './HourBudgetEditor.tsx'
import { NewHourBudgetForm } from './NewHourBudgetForm.tsx'

/** Lists how many hours are budgeted for each project, and how many of them are used. */
export function HourBudgets({ timeTracking }: { timeTracking: TimeTracking }) {
  const { budgets, budgetNavigation } = timeTracking
  return (
    <>
      <Section title="Add an hour budget" isCollapsedOnPhone toolGroup="work">
        <NewHourBudgetForm timeTracking={timeTracking} />
      </Section>
      <ListOrStatus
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
      </ListOrStatus>
    </>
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

/** Formats a number of hours, for example as "4.56h". */
const formatHours = (hours: number) => `${Number(hours.toFixed(2))}h`
