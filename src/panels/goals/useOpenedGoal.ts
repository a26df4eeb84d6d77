import { useActionRunner, useBackgroundSaveTracker } from '../../kit/data/index.ts'
import type { OwnHost } from '../../kit/panels/index.ts'
import type { Goal } from './records.ts'
import type { Goals } from './useGoalsAndOpenedGoal.ts'
import { createSaveCanceledError, useUnsavedGoalForms } from './useUnsavedGoalForms.ts'

export type OpenGoal = ReturnType<typeof useOpenedGoal>

interface OptimisticAction {
  fields: object
  /** Makes the same change as the service, to display it immediately. */
  changeGoal: (goal: Goal) => Goal
  /** Title of the changed part of the goal, such as a step, for the error message. */
  titleInError?: string
}

/**
 * Returns the opened goal and functions that change it. An action is a change that the service knows
 * by its name, such as "add_step".
 *
 * - Forms use `sendAction`, which throws errors for the form to show.
 * - Buttons use `runAction`, which shows errors above the goal.
 * - Buttons whose result should be visible immediately use `runOptimisticAction`.
 *
 * All of them ask first if other forms of the goal have unsaved input.
 */
export function useOpenedGoal(
  goal: Goal,
  goals: Goals,
  host: OwnHost<'goals'>,
  toast: (text: string) => void,
) {
  const action = useActionRunner()
  const unsavedForms = useUnsavedGoalForms()
  /**
   * Tracks changes without a form, such as checking off a step. They count as unsaved until the
   * service has saved them, because they may have to wait for earlier changes.
   */
  const backgroundSaves = useBackgroundSaveTracker()

  /** Sends an action without asking about unsaved input, and shows the service's message. */
  async function sendConfirmedAction(actionName: string, fields?: object) {
    const message = await goals.sendGoalAction(actionName, fields)
    toast(message)
    return message
  }

  /** Asks first. `submittedForm` is the name of the form that sends the action. */
  const sendAction = (actionName: string, fields?: object, submittedForm?: string) =>
    unsavedForms.confirmAndSave(() => sendConfirmedAction(actionName, fields), submittedForm)

  /** Sends a change, and calls `onDone` once it is saved. */
  function runAction(actionName: string, fields?: object, onDone?: () => void) {
    void action.run(actionName, goal.title, async () => {
      await backgroundSaves.trackSave(() => sendAction(actionName, fields))
      onDone?.()
    })
  }

  /** Like `runAction`, but displays the change immediately, while it's still being saved. */
  function runOptimisticAction(
    actionName: string,
    { fields, changeGoal, titleInError }: OptimisticAction,
  ) {
    // An action with the same name can't run twice at a time. With the fields in the name, the user
    // can check off several steps quickly.
    const uniqueName = `${actionName} ${JSON.stringify(fields)}`
    void action.run(uniqueName, titleInError, () => {
      // Ask before the change is displayed.
      const confirmedSave = unsavedForms.confirmSave()
      if (!confirmedSave) throw createSaveCanceledError()
      const save = () =>
        unsavedForms.runConfirmedSave(confirmedSave, () => sendConfirmedAction(actionName, fields))
      return backgroundSaves.trackSave(() =>
        goals.loadedGoal.changeOptimistically({
          update: changeGoal,
          save,
          recordTitle: titleInError,
        }),
      )
    })
  }

  return {
    goal,
    host,
    action,
    sendAction,
    sendConfirmedAction,
    runAction,
    runOptimisticAction,
    /** For changes that need other requests than `sendAction`. */
    saveInBackground: backgroundSaves.trackSave,
    unsavedForms,
    runAfterEarlierChanges: goals.runAfterEarlierChanges,
    reload: goals.reload,
    ask: host.prefillBeside,
    openPlan: (focusPlanId: number) => host.open('plans', { focusPlanId }),
  }
}
