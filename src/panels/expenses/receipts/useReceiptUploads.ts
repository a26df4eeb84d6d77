import { useEffect, useEffectEvent, useState } from 'react'
import { useStore, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import { createReceiptUploadQueue, type Upload, type Uploads } from './uploads.ts'

const QUESTION =
  'A receipt didn’t finish uploading, and this may be your only copy. Close anyway and lose it?'

/**
 * The upload queue is created outside the component, so that pending uploads aren't lost when the
 * panel is remounted.
 */
const uploads = createReceiptUploadQueue()

/**
 * Returns the queue of receipt uploads. Uploads continue while the panel is closed, because the
 * service takes about a minute to read a receipt.
 */
export function useReceiptUploads(): Uploads {
  const { queue } = useStore(uploads.store)
  // Failed uploads are discarded when the panel closes, so the user has to confirm that.
  useUnsavedWorkTracker(uploads.hasFailedUploads, { question: QUESTION, isKeptBetweenViews: true })
  useTrackPendingUploads(queue)
  useEffect(() => () => uploads.keepOnlyPendingUploads(), [])
  return uploads
}

/**
 * Passes each pending upload to `trackSave`. Until the upload ends, the browser then asks before
 * the page is closed. If it fails after the panel was closed, `trackSave` reopens the panel.
 */
function useTrackPendingUploads(queue: readonly Upload[]) {
  // There is no draft (null), because closing the panel doesn't discard pending uploads.
  const backgroundWork = useUnsavedWorkTracker(null, {
    isKeptBetweenViews: true,
    canLeaveWhileSaving: true,
  })
  const [trackedUploads] = useState(() => new Set<Promise<void>>())
  const trackNewUploads = useEffectEvent(() => {
    for (const { error, sending } of queue) {
      const isPending = error === null
      if (!isPending || trackedUploads.has(sending)) continue
      trackedUploads.add(sending)
      // Ignore the error here, because the upload queue shows it.
      backgroundWork.trackSave(() => sending).catch(() => {})
    }
  })
  useEffect(() => trackNewUploads(), [queue])
}
