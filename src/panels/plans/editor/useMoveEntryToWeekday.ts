import { useRef } from 'react'
import { useActionRunner, useBackgroundSaveTracker } from '../../../kit/data/index.ts'
import type { ShowToast } from '../../../kit/ui/index.ts'
import { RequestError } from '../../../lib/http.ts'
import type { PlanItem } from '../entryRecords.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import { getEntryRequestBuilders } from '../changes/getEntryRequestBuilders.ts'

export type WeekdayMove = ReturnType<typeof useMoveEntryToWeekday>

/**
 * For the "Move to weekday" menu of a saved entry. It saves the new weekday immediately, while the
 * form's own "Weekday" field is saved with the form.
 *
 * The user can save the form during the move. That save first waits for the move, and then includes
 * the new weekday. Otherwise, it would undo the move.
 */
export function useMoveEntryToWeekday({ plan, sendChange }: OpenedPlan, toast: ShowToast) {
  const action = useActionRunner()
  const backgroundSaves = useBackgroundSaveTracker()
  const pendingMove = useRef<PendingMove | null>(null)

  const sendMove = (item: PlanItem, weekday: string) =>
    sendChange({
      retryKey: ['move to weekday', item.id, weekday],
      buildRequest: getEntryRequestBuilders(plan, item).moveToWeekday(item, weekday),
      errorMessage: 'Failed to move item',
    })

  return {
    action,
    isMoving: action.isBusy('weekday'),

    moveEntryToWeekday(
      item: PlanItem,
      weekday: string,
      /** Changes the form's own "Weekday" field. */
      showWeekdayInForm: (weekday: string) => void,
    ) {
      // Until the move has succeeded, the field shows the saved weekday. What the user may have
      // selected there is discarded.
      showWeekdayInForm(item.weekday)
      void action.run('weekday', async () => {
        const request = backgroundSaves.trackSave(() => sendMove(item, weekday))
        const move: PendingMove = { weekday, request, isFormSaveWaiting: false }
        pendingMove.current = move
        try {
          await request
        } finally {
          pendingMove.current = null
        }
        // If the form is being saved with the new weekday, that save also updates the field.
        if (!move.isFormSaveWaiting) showWeekdayInForm(weekday)
        toast(`Moved to ${weekday}.`)
      })
    },

    /** Call this before saving the form. If the entry is being moved, returns the new weekday. */
    async finishMoveBeforeFormSave(): Promise<string | undefined> {
      const move = pendingMove.current
      if (!move) return undefined
      move.isFormSaveWaiting = true
      try {
        await move.request
      } catch {
        // The move displays its own error. Forms display none for aborted requests.
        throw new RequestError('', 'aborted')
      }
      return move.weekday
    },
  }
}

interface PendingMove {
  weekday: string
  request: Promise<unknown>
  /** Whether the user has submitted the form, and its save is waiting for the move. */
  isFormSaveWaiting: boolean
}
