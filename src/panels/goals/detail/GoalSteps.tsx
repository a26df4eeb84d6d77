/*
 * Renders the steps of an opened goal as rows with checkboxes, above a form that adds steps. The
 * data comes from `openedGoal.goal`, and changes go back through `openedGoal`: the form hook
 * receives the whole object, and a ticked row calls `runOptimisticAction`. The rows keep no state
 * of their own, so a checkbox shows what the goal passed in says.
 */
import {
  AddFormSubmitButton,
  HelpTrigger,
  IconButton,
  List,
  ActionError,
  Row,
  TextField,
} from '../../../kit/ui/index.ts'
import type { GoalStep } from '../records.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import { useNewStepForm } from './useNewStepForm.ts'

/** Lists the steps toward a goal, with a form to add more. */
export function GoalSteps({ openedGoal }: { openedGoal: OpenGoal }) {
  const { steps } = openedGoal.goal
  const form = useNewStepForm(openedGoal)
  return (
    <>
      {steps.length > 0 && (
        <List>
          {steps.map((step) => (
            <GoalStepRow key={step.id} openedGoal={openedGoal} step={step} />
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
        <ActionError>{form.error}</ActionError>
        <div>
          <AddFormSubmitButton form={form} tone="secondary" size="small" icon="add">
            Add step
          </AddFormSubmitButton>
        </div>
      </form>
    </>
  )
}

/**
 * A step linked to a Daily Task can't be ticked here: its checkbox is disabled, and it gets a
 * button that passes `openedGoal.ask` a prompt naming the task and the goal. Unsaved input in a
 * form of the goal disables the checkbox as well.
 */
function GoalStepRow({ openedGoal, step }: { openedGoal: OpenGoal; step: GoalStep }) {
  const { id, title, completed, linked_task } = step
  const setStepCompleted = (isDone: boolean) => {
    const changeStep = (other: GoalStep) =>
      other.id === id ? { ...other, completed: isDone } : other
    // The request carries the wanted state instead of a toggle, so repeating it asks for the same
    // result.
    openedGoal.runOptimisticAction('step', {
      fields: { step_id: id, completed: isDone },
      // Builds on the goal passed in, not on the one from this render, and copies instead of
      // mutating. With steps 5 and 7, ticking 7 keeps the object of step 5 and replaces step 7
      // with a copy whose `completed` is true.
      changeGoal: (goal) => ({ ...goal, steps: goal.steps.map(changeStep) }),
      titleInError: title,
    })
  }
  return (
    <Row
      data-done={completed}
      startContent={
        <input
          type="checkbox"
          aria-label={`Complete ${title}`}
          checked={completed}
          disabled={openedGoal.unsavedForms.hasUnsavedInput || linked_task}
          onChange={(event) => setStepCompleted(event.target.checked)}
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
              openedGoal.ask(
                `Show my Daily Task "${title}" linked to my goal "${openedGoal.goal.title}".`,
              )
            }
          />
        )
      }
    />
  )
}
