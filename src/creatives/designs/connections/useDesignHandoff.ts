import { useState } from 'react'
import { useRunWithAlertAfterLeaving } from '../../../kit/data/index.ts'
import {
  discardHandoffRetryId,
  loadHandoffPreview,
  MAX_TARGETS,
  sendDesignToOtherTools,
  type HandoffPreview,
  type HandoffTarget,
} from './handoffs.ts'

interface PreviewedHandoff {
  handoffKey: string
  copies: HandoffPreview
}

interface HandoffResult {
  handoffKey: string
  message: string
  isComplete: boolean
}

/**
 * Copies a saved version of a design to places in other tools, which are called targets.
 *
 * The user adds targets to a list, loads a preview of the copies, and then creates them. The copied
 * targets stay visible until the user adds another one, which starts a new list.
 */
export function useDesignHandoff(scope: string, designId: number, revision: number) {
  const [targets, setTargets] = useState<readonly HandoffTarget[]>([])
  const [areTargetsCopied, setTargetsCopied] = useState(false)
  const [preview, setPreview] = useState<PreviewedHandoff | null>(null)
  const [result, setResult] = useState<HandoffResult | null>(null)
  const runWithAlert = useRunWithAlertAfterLeaving()
  const uncopiedTargets = areTargetsCopied ? [] : targets

  // This also contains targets that were already copied. Confirming the same list again then repeats
  // the same request, which creates no further copies.
  const handoff = { design_id: designId, expected_revision: revision, targets }
  // A preview or result is only displayed until the version or the targets change.
  const handoffKey = JSON.stringify(handoff)

  return {
    targets,
    isFull: uncopiedTargets.length >= MAX_TARGETS,
    /** The copies that would be created. Null until they are loaded. */
    previewedCopies: preview?.handoffKey === handoffKey ? preview.copies : null,
    /** The result of creating the copies. */
    result: result?.handoffKey === handoffKey ? result : null,
    /** The last result for the assistant. Unlike `result`, it's kept if the user removes a target. */
    lastResultMessage: result?.message ?? '',

    addTarget(target: HandoffTarget) {
      // The new list may have the same targets as the copied one, to create further copies there.
      // Discard the stored request ID, so that the service doesn't mistake this for a retry.
      if (areTargetsCopied) discardHandoffRetryId(scope)
      setTargets([...uncopiedTargets, target])
      setTargetsCopied(false)
      setResult(null)
    },
    removeTarget: (index: number) => setTargets(targets.toSpliced(index, 1)),
    async loadPreview() {
      setResult(null)
      setPreview({ handoffKey, copies: await loadHandoffPreview(handoff) })
    },
    async createCopies() {
      const newResult = await runWithAlert('Destination copies', () =>
        sendDesignToOtherTools(scope, handoff),
      )
      setResult({ handoffKey, ...newResult })
      setTargetsCopied(newResult.isComplete)
      setPreview(null)
    },
  }
}
