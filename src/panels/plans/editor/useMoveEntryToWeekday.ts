import { useRef } from 'react'
import { useActionRunner, useBackgroundSaveTracker } from '../../../kit/data/index.ts'
import { RequestError } from '../../../lib/http.ts'
import type { PlanItem } from '../records.ts'
import type { OpenPlan } from '../useOpenedPlan.ts'
import { getEntryRequestBuilders } from '../writes/getEntryRequestBuilders.ts'

export type WeekdayMove = ReturnType<typeof useMoveEntryToWeekday>

/**
 * Moves a saved entry to another weekday, without saving the rest of its form. The form has to call
 * `waitForPendingMove` before it saves. Otherwise, it would undo the move.
 */
export function useMoveEntryToWeekday({ plan, send }: OpenPlan) {
  const action = useActionRunner()
  const backgroundSaves = useBackgroundSaveTracker()
  /** Resolves with the new weekday. */
  const pendingMove = useRef<Promise<string> | null>(null)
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
        pendingMove.current = backgroundSaves.save(sendMove).then(() => weekday)
        try {
          await pendingMove.current
        } finally {
          pendingMove.current = null
        }
        onMoved()
      }),

    /** Returns the new weekday if the entry is being moved. */
    async waitForPendingMove(): Promise<string | undefined> {
      return pendingMove.current?.catch(() => {
        // Reject without a message, because the failed move shows its own error.
        throw new RequestError('', 'aborted')
      })
    },
  }
}
