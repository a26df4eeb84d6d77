/*
 * Shows checkboxes for a plan and for the goal's open steps, and passes what was ticked to
 * `related.create` on submit. The goal decides which choices are offered, while the form holds the
 * selection and its error.
 */
import { Button, CheckboxesField, CheckboxField, Refusal } from '../../../kit/ui/index.ts'
import { Heading } from '../parts.tsx'
import { useGoalForm, type OpenGoal } from '../useOpenGoal.ts'
import type { RelatedRun, Selection } from './useRelatedWork.ts'

/**
 * With nothing ticked the submit button is disabled, so an untouched form can't send an empty
 * selection.
 */
const NOTHING: Selection = { plan: false, steps: [] }

/** Creates a plan and daily tasks from the goal. */
export function RelatedWork({ open, related }: { open: OpenGoal; related: RelatedRun }) {
  const { steps, creation_available: creates } = open.goal
  const form = useGoalForm(open, 'related work', NOTHING, related.create, { adds: true })
  // Blocks submitting during the form's own save, during the retry of a single item, and during
  // another action of the goal.
  const isOff = form.saving || related.busy || open.action.busy
  // Of three steps, one completed and one already linked to a task, only the third gets a
  // checkbox. If daily tasks can't be created, the list is empty and the group isn't rendered.
  const free = creates.daily_task
    ? steps.filter((step) => !step.completed && !step.linked_task)
    : []
  const chosen = form.values
  return (
    <form className="qv-goal-form" onSubmit={form.submit}>
      <Heading
        about="About creating related work"
        help="A Plan contains the outcome and steps. Selected Daily Tasks are added for today. Each item is saved independently; retrying a failed item preserves successful work."
      >
        Choose what to create
      </Heading>
      {creates.plan && <CheckboxField label="Create a Plan" {...form.field('plan')} />}
      {free.length > 0 && (
        <CheckboxesField
          label="Daily Tasks"
          hideLabel
          options={free.map(({ id, title }) => ({ value: id, label: `Add Daily Task: ${title}` }))}
          {...form.field('steps')}
        />
      )}
      <Refusal>{form.error}</Refusal>
      <div>
        <Button
          type="submit"
          busy={form.saving}
          disabled={isOff || !(chosen.plan || chosen.steps.length > 0)}
        >
          Create selected items
        </Button>
      </div>
    </form>
  )
}
