import { useEffect, useEffectEvent, useState } from 'react'
import { registerListReload } from '../../../kit/data/index.ts'
import { marketRequest } from '../client.ts'
import type { LoadErrorKey } from './businessActionStores.ts'
import { readSavePreview, type SavePreview } from './savePreview.ts'
import type { BusinessActionRunner } from './useBusinessActionRunner.ts'

/**
 * Loads the preview that lists what would change if a business and its people were saved. `onLoaded`
 * is called when the user has opened it, but not when it was only refreshed.
 */
export function useSavePreview(
  previewUrl: string,
  runner: BusinessActionRunner,
  onLoaded: () => void,
) {
  const [savePreview, setSavePreview] = useState<SavePreview | null>(null)
  const [savePreviewLoadCount, setSavePreviewLoadCount] = useState(0)

  const refreshSavePreview = async () => {
    const latestPreview = await marketRequest(previewUrl, { read: readSavePreview })
    setSavePreview(latestPreview)
  }
  const refreshIfLoaded = useEffectEvent(() => (savePreview ? refreshSavePreview() : undefined))
  useEffect(() => registerListReload(() => refreshIfLoaded()), [])

  return {
    /** Null until the user opens it. */
    savePreview,
    isSavePreviewLoading: runner.runningAction === 'load-save-preview',
    /** Increases each time the user opens the preview, which then scrolls into view again. */
    savePreviewLoadCount,
    /** Opens the preview. Returns whether it has loaded. If not, the error appears under `errorKey`. */
    loadSavePreview: ({ errorKey }: { errorKey: LoadErrorKey }) =>
      runner.run({ name: 'load-save-preview', messageKey: errorKey }, async () => {
        await refreshSavePreview()
        setSavePreviewLoadCount((count) => count + 1)
        onLoaded()
      }),
    hasLoadError: (errorKey: LoadErrorKey) => runner.messages[errorKey] !== undefined,
    closeSavePreview: () => setSavePreview(null),
    refreshSavePreview,
  }
}
