import { getChangedFields } from '../../../kit/data/changedFields.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { RoutineEditForm, RoutineStep } from './form.ts'
import { removeStepsAndReferences } from './steps/steps.ts'

/*
 * These functions return the latest version of a routine's form with the edits that the user has
 * made since `base`. They differ in what happens to steps and prompts that both have changed.
 */

/**
 * For loading, and for text typed during a save. Each edited field replaces the latest one. All
 * steps together count as one field.
 */
export const reapplyEdits = (
  edited: RoutineEditForm,
  base: RoutineEditForm,
  latest: RoutineEditForm,
): RoutineEditForm => ({ ...latest, ...getChangedFields(edited, base) })

/**
 * For saving, because others may have changed the routine since it was loaded. Merges each step on
 * its own: steps that others have removed or added are removed or added here, too.
 */
export const mergeRoutineEdits = (
  edited: RoutineEditForm,
  base: RoutineEditForm,
  latest: RoutineEditForm,
): RoutineEditForm => ({
  ...latest,
  ...getChangedFields(edited, base),
  steps: mergeRoutineSteps(edited.steps, base.steps, latest.steps),
})

function mergeRoutineSteps(
  edited: readonly RoutineStep[],
  base: readonly RoutineStep[],
  latest: readonly RoutineStep[],
): RoutineStep[] {
  const findStep = (steps: readonly RoutineStep[], key: string) =>
    steps.find(({ task_key }) => task_key === key)
  const removedKeys = base.map(({ task_key }) => task_key).filter((key) => !findStep(latest, key))
  const remainingSteps = removeStepsAndReferences(edited, removedKeys).map((step) =>
    sameJsonContent(step, findStep(base, step.task_key))
      ? (findStep(latest, step.task_key) ?? step)
      : step,
  )
  const added = latest.filter(
    ({ task_key }) => !findStep(base, task_key) && !findStep(remainingSteps, task_key),
  )
  return [...remainingSteps, ...added]
}

/**
 * For reloading after the service has adapted the steps to a new task. Like `mergeRoutineEdits`, but
 * prompts that the service has changed replace those of the user.
 */
export function mergeEditsAfterStepReview(
  edited: RoutineEditForm,
  base: RoutineEditForm,
  latest: RoutineEditForm,
): RoutineEditForm {
  const mergePrompt = (name: 'decomposition_prompt' | 'synthesis_prompt') =>
    latest[name] === base[name] ? edited[name] : latest[name]
  return {
    ...mergeRoutineEdits(edited, base, latest),
    decomposition_prompt: mergePrompt('decomposition_prompt'),
    synthesis_prompt: mergePrompt('synthesis_prompt'),
  }
}
