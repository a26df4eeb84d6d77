import { useRef } from 'react'
import { useActionRunner, useBackgroundSaveTracker } from '../../../kit/data/index.ts'
import type { ShowToast } from '../../../kit/ui/index.ts'
import { RequestError } from '../../../lib/http.ts'
import type { PlanItem } from '../records.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'
import { getEntryRequestBuilders } from '../changes/getEntryRequestBuilders.ts'
import type { EntryDraft } from './entryDraft.ts'

export type WeekdayMove = ReturnType<typeof useMoveEntryToWeekday>

/**
 * Moves a saved entry to another weekday immediately, without saving the rest of its form.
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

    /** `changeForm` updates the "Weekday" field of the form. */
    moveEntryToWeekday(
      item: PlanItem,
      weekday: string,
      changeForm: (part: Partial<EntryDraft>) => void,
    ) {
      // The move replaces what the user may have selected in the field, so discard that.
      changeForm({ weekday: item.weekday })
      void action.run('weekday', async () => {
        const request = backgroundSaves.trackSave(() => sendMove(item, weekday))
        const move: PendingMove = { weekday, request, isSaveWaiting: false }
        pendingMove.current = move
        try {
          await request
        } finally {
          pendingMove.current = null
        }
        // A save that has been waiting for the move updates the field itself.
        if (!move.isSaveWaiting) changeForm({ weekday })
        toast(`Moved to ${weekday}.`)
      })
    },

    /** Call this before saving the form. If the entry is being moved, returns the new weekday. */
    async waitForMovedWeekday(): Promise<string | undefined> {
      const move = pendingMove.current
      if (!move) return undefined
      move.isSaveWaiting = true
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
  /** Whether the user has saved the form since the move has started. */
  isSaveWaiting: boolean
}
