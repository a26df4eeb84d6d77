/*
 * Draws the steps of `open.goal` and, below them, a form for a new one. Both parts are given
 * `open`: the form by way of `useStepForm`, the rows to call `runOptimistic` when ticked. Without
 * steps the list is left out entirely and only the form remains.
 */
import {
  AddButton,
  HelpTrigger,
  IconButton,
  List,
  Refusal,
  Row,
  TextField,
} from '../../../kit/ui/index.ts'
import type { Goal, GoalStep } from '../records.ts'
import { useStepForm, type OpenGoal } from '../useOpenGoal.ts'

/** The steps toward the goal. */
export function Steps({ open }: { open: OpenGoal }) {
  const { steps } = open.goal
  const form = useStepForm(open)
  return (
    <>
      {steps.length > 0 && (
        <List>
          {steps.map((step) => (
            <StepRow key={step.id} open={open} step={step} />
          ))}
        </List>
      )}
      <form className="qv-goal-form" onSubmit={form.submit}>
        <TextField
          label="New step"
          maxLength={255}
          beside={
            <HelpTrigger title="About goal steps">
              <p>
                Steps are actions you want to take toward this Goal, such as practicing for 15
                minutes or reviewing your budget. Add them here and check them off as you finish.
              </p>
              <p>
                If a step is linked to a Daily Task, update it in Daily Tasks; its completion is
                reflected here. Use a Plan when you want more detailed activities, schedules or
                logs.
              </p>
              <p>
                Completed steps show work done. Your readings and results track the outcome
                separately.
              </p>
            </HelpTrigger>
          }
          {...form.field('title')}
        />
        <Refusal>{form.error}</Refusal>
        <div>
          <AddButton form={form} tone="secondary" size="small" icon="add">
            Add step
          </AddButton>
        </div>
      </form>
    </>
  )
}

/**
 * The tick follows `step.completed` as passed in, since the row holds no state. `open.isTyped` or
 * a linked task disables the checkbox; for a linked step, a button hands `open.ask` a prompt with
 * the titles of the task and the goal.
 */
function StepRow({ open, step }: { open: OpenGoal; step: GoalStep }) {
  const { id, title, completed, linked_task } = step
  const tick = (isDone: boolean) => {
    // Returns a new goal with a new array and leaves its argument untouched. With steps 3 and 4,
    // ticking 4 copies only step 4, and step 3 stays the same object. If no step has this `id`,
    // none changes.
    const change = (goal: Goal) => ({
      ...goal,
      steps: goal.steps.map((it) => (it.id === id ? { ...it, completed: isDone } : it)),
    })
    // The fields and `change` must describe the same new state, one for the request and the other
    // for the goal on screen. Unticking takes the same path with false.
    open.runOptimistic('step', { step_id: id, completed: isDone }, change, title)
  }
  return (
    <Row
      data-done={completed}
      lead={
        <input
          type="checkbox"
          aria-label={`Complete ${title}`}
          checked={completed}
          disabled={open.isTyped || linked_task}
          onChange={(event) => tick(event.target.checked)}
        />
      }
      title={title}
      note={linked_task && 'Linked Daily Task'}
      actions={
        linked_task && (
          <IconButton
            icon="chat"
            label={`Ask about ${title}`}
            onClick={() =>
              open.ask(`Show my Daily Task "${title}" linked to my goal "${open.goal.title}".`)
            }
          />
        )
      }
    />
  )
}
