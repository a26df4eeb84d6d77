import { useEffect, useState } from 'react'
import { useStableCallback } from '../../../kit/data/index.ts'
import { createSaveQueue } from '../../saveQueue.ts'

interface SaveOptions {
  /** Whether an action is running, which may also be a save. */
  busy: boolean
  isDirty: boolean
  save: () => Promise<boolean>
}

/**
 * Returns a function for clicks on "Save". If another action is running, the template is saved as
 * soon as that action has ended.
 */
export function useSaveAfterRunningAction({ busy, isDirty, save }: SaveOptions): () => void {
  // The queue calls these functions later, so they have to read the latest values.
  const isActionRunning = useStableCallback(() => busy)
  const saveLatestTemplate = useStableCallback(save)
  const saveIfStillDirty = useStableCallback(async () => !isDirty || saveLatestTemplate())

  const [saveQueue] = useState(() => createSaveQueue(isActionRunning))
  useEffect(() => {
    if (!busy) saveQueue.resume()
  }, [busy, saveQueue])

  return () => {
    const hasToWait = busy || saveQueue.getPendingSaves() !== null
    // A running action may already save these changes. If none is running, always save, because a
    // new template can be saved before the user changes it.
    void saveQueue.enqueue(hasToWait ? saveIfStillDirty : saveLatestTemplate)
  }
}
