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
 * If the user saves the form during a move from Monday to Friday, the form still contains Monday, and
 * saving that would undo the move. The save therefore waits for the move, and then sends Friday.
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
      newWeekday: string,
      /** Changes the form's own "Weekday" field. */
      changeWeekdayField: (weekday: string) => void,
    ) {
      // Until the move has succeeded, the field shows the saved weekday. What the user may have
      // selected there is discarded.
      changeWeekdayField(item.weekday)
      void action.run('weekday', async () => {
        const request = backgroundSaves.trackSave(() => sendMove(item, newWeekday))
        const move: PendingMove = { newWeekday, request, isFormSaveWaiting: false }
        pendingMove.current = move
        try {
          await request
        } finally {
          pendingMove.current = null
        }
        // A waiting save of the form also updates the field.
        if (!move.isFormSaveWaiting) changeWeekdayField(newWeekday)
        toast(`Moved to ${newWeekday}.`)
      })
    },

    /**
     * Call this before saving the form. If the entry is being moved, waits for it and returns the new
     * weekday.
     */
    async waitForPendingMove(): Promise<string | undefined> {
      const move = pendingMove.current
      if (!move) return undefined
      // `moveEntryToWeekday` checks this after the move.
      move.isFormSaveWaiting = true
      try {
        await move.request
      } catch {
        throw createSilentError()
      }
      return move.newWeekday
    },
  }
}

interface PendingMove {
  newWeekday: string
  request: Promise<unknown>
  /** Whether the user has submitted the form, and its save is waiting for the move. */
  isFormSaveWaiting: boolean
}

/**
 * Cancels the save of the form without a message, because the move displays its own error. Forms
 * display none for aborted requests.
 */
const createSilentError = () => new RequestError('', 'aborted')
