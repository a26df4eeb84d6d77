import { useState } from 'react'
import { useRunWithAlertAfterLeaving } from '../../../kit/data/index.ts'
import {
  discardRetryId,
  loadCopyPreviews,
  MAX_TARGETS,
  createDesignCopies,
  type CopyPreviews,
  type CopyTarget,
} from './designCopies.ts'

interface LoadedPreviews {
  /** The request for which the previews were loaded, as JSON. */
  requestKey: string
  copies: CopyPreviews
}

interface CopyResult {
  /** The request that had this result, as JSON. */
  requestKey: string
  message: string
  isComplete: boolean
}

/**
 * Copies a saved version of a design to places in other tools, which are called targets.
 *
 * The user adds targets to a list, loads previews of the copies, and then creates them. The copied
 * targets stay visible until the user adds another one, which starts a new list. `scope` identifies
 * the account and the user.
 */
export function useDesignCopier(scope: string, designId: number, revision: number) {
  /** The targets in the list, including those that were already copied. */
  const [targets, setTargets] = useState<readonly CopyTarget[]>([])
  const [areTargetsCopied, setTargetsCopied] = useState(false)
  const [loadedPreviews, setLoadedPreviews] = useState<LoadedPreviews | null>(null)
  const [result, setResult] = useState<CopyResult | null>(null)
  const runWithAlert = useRunWithAlertAfterLeaving()
  const uncopiedTargets = areTargetsCopied ? [] : targets

  // This also contains targets that were already copied. Confirming the same list again then repeats
  // the same request, which creates no further copies.
  const request = { design_id: designId, expected_revision: revision, targets }
  // Previews and the result are only displayed until the version or the targets change.
  const requestKey = JSON.stringify(request)

  return {
    targets,
    isFull: uncopiedTargets.length >= MAX_TARGETS,
    /** The copies that would be created. Null until they are loaded. */
    previews: loadedPreviews?.requestKey === requestKey ? loadedPreviews.copies : null,
    /** The result of creating the copies. */
    result: result?.requestKey === requestKey ? result : null,
    /** The last result for the assistant. Unlike `result`, it's kept if the user removes a target. */
    lastResultMessage: result?.message ?? '',

    addTarget(target: CopyTarget) {
      // The new list may have the same targets as the copied one, to create further copies there.
      // Discard the stored request ID, so that the service doesn't mistake this for a retry.
      if (areTargetsCopied) discardRetryId(scope)
      setTargets([...uncopiedTargets, target])
      setTargetsCopied(false)
      setResult(null)
    },
    removeTarget: (index: number) => setTargets(targets.toSpliced(index, 1)),
    async loadPreviews() {
      setResult(null)
      setLoadedPreviews({ requestKey, copies: await loadCopyPreviews(request) })
    },
    async createCopies() {
      const newResult = await runWithAlert('Destination copies', () =>
        createDesignCopies(scope, request),
      )
      setResult({ requestKey, ...newResult })
      setTargetsCopied(newResult.isComplete)
      setLoadedPreviews(null)
    },
  }
}
