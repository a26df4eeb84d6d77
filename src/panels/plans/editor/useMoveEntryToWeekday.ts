import { useRef } from 'react'
import { useActionRunner, useBackgroundSaveTracker } from '../../../kit/data/index.ts'
import { RequestError } from '../../../lib/http.ts'
import type { PlanItem } from '../records.ts'
import type { OpenPlan } from '../useOpenedPlan.ts'
import { getEntryRequestBuilders } from '../writes/getEntryRequestBuilders.ts'

export type WeekdayMove = ReturnType<typeof useMoveEntryToWeekday>

/**
 * Moves a saved entry to another weekday, without saving the rest of its form. The form has to call
 * `waitForMovedWeekday` before it saves. Otherwise, it would undo the move.
 */
export function useMoveEntryToWeekday({ plan, send }: OpenPlan) {
  const action = useActionRunner()
  const backgroundSaves = useBackgroundSaveTracker()
  /** Resolves with the new weekday once the entry was moved. Null if it isn't being moved. */
  const pendingWeekday = useRef<Promise<string> | null>(null)
  return {
    action,
    isMoving: action.isBusy('weekday'),

    /** Does nothing if another move is still running. */
    moveEntryToWeekday: (item: PlanItem, weekday: string, onMoved: () => void) =>
      action.run('weekday', async () => {
        const sendMove = () =>
          send({
            changeIdentity: ['weekday', item.id, weekday],
            buildRequest: getEntryRequestBuilders(plan, item).moveToWeekday(item, weekday),
            errorMessage: 'Failed to move item',
          })
        pendingWeekday.current = backgroundSaves.save(sendMove).then(() => weekday)
        try {
          await pendingWeekday.current
        } finally {
          pendingWeekday.current = null
        }
        onMoved()
      }),

    /**
     * If the entry is being moved, waits for that and returns the new weekday. The form has to save
     * this one, because its own weekday is still the old one.
     */
    async waitForMovedWeekday(): Promise<string | undefined> {
      return pendingWeekday.current?.catch(() => {
        // The move displays its own error. Forms display none for aborted requests.
        throw new RequestError('', 'aborted')
      })
    },
  }
}
