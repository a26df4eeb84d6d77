import { useActionRunner, useBackgroundSaveTracker } from '../../kit/data/index.ts'
import type { OwnHost } from '../../kit/panels/index.ts'
import type { Goal } from './records.ts'
import type { Goals } from './useGoalsAndOpenedGoal.ts'
import { useUnsavedGoalForms, type SaveOptions } from './useUnsavedGoalForms.ts'

export type OpenGoal = ReturnType<typeof useOpenedGoal>

/**
 * Returns the opened goal and functions that change it. Forms use `sendAction`, which throws errors
 * for the form to show. Buttons use `runAction` or `runOptimisticAction`, which show errors above
 * the goal. All of them ask first if other forms of the goal have unsaved input.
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
  const sendAction = (name: string, fields?: object, options?: SaveOptions) =>
    unsavedForms.saveAndDiscardOtherForms(async () => {
      const message = await goals.sendAction(name, fields)
      toast(message)
      return message
    }, options)

  return {
    goal,
    host,
    action,
    sendAction,
    /** Sends a change, and calls `onDone` once it is saved. */
    runAction(name: string, fields?: object, onDone?: () => void) {
      void action.run(name, goal.title, async () => {
        await backgroundSaves.save(() => sendAction(name, fields))
        onDone?.()
      })
    },
    /**
     * Like `runAction`, but displays the change immediately, while it's still being saved. If the
     * save fails, the error message mentions `part`, such as the title of a step.
     */
    runOptimisticAction(name: string, fields: object, change: (goal: Goal) => Goal, part?: string) {
      void action.run(`${name} ${JSON.stringify(fields)}`, part, () => {
        // Ask now, before the change is displayed.
        const confirmedDiscard = unsavedForms.confirmDiscardOthers()
        const sendGoalChange = () => sendAction(name, fields, { confirmedDiscard })
        return backgroundSaves.save(() =>
          goals.record.changeOptimistically(sendGoalChange, change, part),
        )
      })
    },
    unsavedForms,
    hasUnsavedInput: unsavedForms.hasUnsavedInput,
    /**
     * Whether a change to the goal is being saved. "Undo last change" is then disabled, because it
     * isn't certain yet which change is the last one.
     */
    isSaving: unsavedForms.isSaving,
    /** For forms whose changes need other requests than `sendAction`. */
    saveAndDiscardOtherForms: unsavedForms.saveAndDiscardOtherForms,
    saveInBackground: backgroundSaves.save,
    enqueue: goals.enqueue,
    reload: goals.reload,
    ask: host.prefillBeside,
    openPlan: (focusPlanId: number) => host.open('plans', { focusPlanId }),
  }
}
