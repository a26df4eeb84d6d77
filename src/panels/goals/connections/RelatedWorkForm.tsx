/*
 * Collects a selection of a plan and goal steps, and saves it through
 * `creation.createRelatedWork`, which registers the items and then creates them one by one. Which
 * checkboxes appear depends on what the goal allows to be created and on the state of its steps.
 */
import { Button, CheckboxGroupField, CheckboxField, ActionError } from '../../../kit/ui/index.ts'
import { Heading } from '../parts.tsx'
import { useGoalForm } from '../useGoalForm.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import {
  RELATED_WORK_FORM,
  type RelatedWorkState,
  type Selection,
} from './useRelatedWorkCreation.ts'

/**
 * Defined outside the component, so each render passes the same object as the initial values.
 */
const NOTHING_SELECTED: Selection = { plan: false, steps: [] }

/** Form that creates a plan and daily tasks from the goal. */
export function RelatedWorkForm({
  openedGoal,
  creation,
}: {
  openedGoal: OpenGoal
  creation: RelatedWorkState
}) {
  const { steps, creation_available: canCreate } = openedGoal.goal
  // The form name must be the one that `createRelatedWork` gives to `confirmAndSave`, so both use
  // the shared constant.
  const form = useGoalForm(openedGoal, {
    formName: RELATED_WORK_FORM,
    initialValues: NOTHING_SELECTED,
    save: creation.createRelatedWork,
    createsRecord: true,
  })
  // `isRetrying` covers the retry of a single output, which runs outside this form and so doesn't
  // show in `form.saving`.
  const isDisabled = form.saving || creation.isRetrying || openedGoal.action.busy
  // Leaves out steps that are done or already have a task, so a step with a linked task isn't
  // offered a second one.
  const availableSteps = canCreate.daily_task
    ? steps.filter((step) => !step.completed && !step.linked_task)
    : []
  // Either part is enough to submit: a plan with no steps, or one step without a plan.
  const selection = form.values
  return (
    <form className="qv-goal-form" onSubmit={form.submit}>
      <Heading
        helpTitle="About creating related work"
        help="A Plan contains the outcome and steps. Selected Daily Tasks are added for today. Each item is saved independently; retrying a failed item preserves successful work."
      >
        Choose what to create
      </Heading>
      {canCreate.plan && <CheckboxField label="Create a Plan" {...form.field('plan')} />}
      {availableSteps.length > 0 && (
        <CheckboxGroupField
          label="Daily Tasks"
          hideLabel
          options={availableSteps.map(({ id, title }) => ({
            value: id,
            label: `Add Daily Task: ${title}`,
          }))}
          {...form.field('steps')}
        />
      )}
      <ActionError>{form.error}</ActionError>
      <div>
        <Button
          type="submit"
          busy={form.saving}
          disabled={isDisabled || !(selection.plan || selection.steps.length > 0)}
        >
          Create selected items
        </Button>
      </div>
    </form>
  )
}
