import { getChangedFields } from '../../../kit/data/changedFields.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { RoutineEditForm, RoutineStep } from './form.ts'
import { removeStepsAndReferences } from './steps/steps.ts'

/**
 * The functions below merge these three versions of a routine's form: they apply the user's edits to
 * the latest version. They differ in what happens if both have changed the same steps or prompts.
 */
interface FormVersions {
  /** Contains the edits that the user has made since `base`. */
  edited: RoutineEditForm
  base: RoutineEditForm
  latest: RoutineEditForm
}

/**
 * For loading. Each edited field replaces the latest one. All steps together count as one field.
 */
export const mergeFieldByField = ({ edited, base, latest }: FormVersions): RoutineEditForm => ({
  ...latest,
  ...getChangedFields(edited, base),
})

/**
 * For saving, and for edits made during a save, because others may have changed the routine since it
 * was loaded. Merges each step on its own: steps that others have removed or added are removed or
 * added here, too.
 */
export const mergeStepByStep = ({ edited, base, latest }: FormVersions): RoutineEditForm => ({
  ...mergeFieldByField({ edited, base, latest }),
  steps: mergeRoutineSteps(edited.steps, base.steps, latest.steps),
})

function mergeRoutineSteps(
  edited: readonly RoutineStep[],
  base: readonly RoutineStep[],
  latest: readonly RoutineStep[],
): RoutineStep[] {
  const findStep = (steps: readonly RoutineStep[], { task_key }: RoutineStep) =>
    steps.find((step) => step.task_key === task_key)
  const isEdited = (step: RoutineStep) => !sameJsonContent(step, findStep(base, step))

  const stepsRemovedByOthers = base.filter((step) => !findStep(latest, step))
  // Start with the user's steps, so that those they have removed stay removed.
  const remainingSteps = removeStepsAndReferences(
    edited,
    stepsRemovedByOthers.map(({ task_key }) => task_key),
  )
  const mergedSteps = remainingSteps.map((step) =>
    isEdited(step) ? step : (findStep(latest, step) ?? step),
  )
  const stepsAddedByOthers = latest.filter(
    (step) => !findStep(base, step) && !findStep(mergedSteps, step),
  )
  return [...mergedSteps, ...stepsAddedByOthers]
}

/**
 * For reloading after the service has adapted the steps to a new task. Like `mergeStepByStep`, but
 * prompts that the service has changed replace those of the user.
 */
export function mergePreferringAdaptedPrompts({
  edited,
  base,
  latest,
}: FormVersions): RoutineEditForm {
  const mergePrompt = (name: 'decomposition_prompt' | 'synthesis_prompt') => {
    const isAdapted = latest[name] !== base[name]
    return isAdapted ? latest[name] : edited[name]
  }
  return {
    ...mergeStepByStep({ edited, base, latest }),
    decomposition_prompt: mergePrompt('decomposition_prompt'),
    synthesis_prompt: mergePrompt('synthesis_prompt'),
  }
}
