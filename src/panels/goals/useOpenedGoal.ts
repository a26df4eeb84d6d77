import { useActionRunner, useBackgroundSaveTracker } from '../../kit/data/index.ts'
import type { OwnHost } from '../../kit/panels/index.ts'
import type { Goal } from './records.ts'
import type { Goals } from './useGoalsAndOpenedGoal.ts'
import { useUnsavedGoalForms, type SaveOptions } from './useUnsavedGoalForms.ts'

export type OpenGoal = ReturnType<typeof useOpenedGoal>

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

  /** Sends a change and shows the service's message. */
  const sendAction = (actionName: string, fields?: object, options?: SaveOptions) =>
    unsavedForms.saveAndDiscardOtherForms(async () => {
      const message = await goals.sendAction(actionName, fields)
      toast(message)
      return message
    }, options)

  /** Sends a change, and calls `onDone` once it is saved. */
  function runAction(actionName: string, fields?: object, onDone?: () => void) {
    void action.run(actionName, goal.title, async () => {
      await backgroundSaves.trackSave(() => sendAction(actionName, fields))
      onDone?.()
    })
  }

  /**
   * Like `runAction`, but displays the `change` immediately, while it's still being saved. If the
   * save fails, the error message mentions `partTitle`, such as the title of a step.
   */
  function runOptimisticAction(
    actionName: string,
    fields: object,
    change: (goal: Goal) => Goal,
    partTitle?: string,
  ) {
    // An action with the same name can't run twice at a time. With the fields in the name, the user
    // can check off several steps quickly.
    const uniqueName = `${actionName} ${JSON.stringify(fields)}`
    void action.run(uniqueName, partTitle, () => {
      // Ask now, before the change is displayed.
      const confirmedDiscard = unsavedForms.confirmDiscardOthersOrThrow()
      const send = () => sendAction(actionName, fields, { confirmedDiscard })
      const displayAndSend = () => goals.record.changeOptimistically(send, change, partTitle)
      return backgroundSaves.trackSave(displayAndSend)
    })
  }

  return {
    goal,
    host,
    action,
    sendAction,
    runAction,
    runOptimisticAction,
    /** For changes that need other requests than `sendAction`. */
    saveInBackground: backgroundSaves.trackSave,
    unsavedForms,
    enqueue: goals.enqueue,
    reload: goals.reload,
    ask: host.prefillBeside,
    openPlan: (focusPlanId: number) => host.open('plans', { focusPlanId }),
  }
}
