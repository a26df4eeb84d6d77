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
  const saveLatestTemplate = useStableCallback(async ({ hasWaited }: { hasWaited: boolean }) => {
    // The action that has just ended may already have saved the changes.
    if (hasWaited && !isDirty) return true
    // Otherwise, save even without changes, because a new template can be saved before it is edited.
    return save()
  })

  const [saveQueue] = useState(() => createSaveQueue(isActionRunning))
  useEffect(() => {
    if (!busy) saveQueue.resume()
  }, [busy, saveQueue])

  return () => {
    const hasToWait = busy || saveQueue.hasPendingSaves()
    void saveQueue.enqueue(() => saveLatestTemplate({ hasWaited: hasToWait }))
  }
}
