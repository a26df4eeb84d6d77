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
 * The list of targets to which the user wants to copy a saved version of a design. The user first
 * previews the copies and then creates them.
 */
export function useDesignHandoff(scope: string, designId: number, revision: number) {
  const [targets, setTargets] = useState<readonly HandoffTarget[]>([])
  /**
   * Whether the design was already copied to all targets. They stay visible until the user adds
   * another target, and are then removed, so that they don't get a second copy.
   */
  const [areTargetsCopied, setTargetsCopied] = useState(false)
  const [preview, setPreview] = useState<PreviewedHandoff | null>(null)
  const [result, setResult] = useState<HandoffResult | null>(null)
  const runWithAlert = useRunWithAlertAfterLeaving()

  const pendingTargets = areTargetsCopied ? [] : targets
  const handoff = { design_id: designId, expected_revision: revision, targets }
  // Identifies the version and the targets that a preview or a result is about.
  const handoffKey = JSON.stringify(handoff)

  return {
    targets,
    isFull: pendingTargets.length >= MAX_TARGETS,
    /** The copies that would be created. Null if the targets have changed since they were loaded. */
    previewedCopies: preview?.handoffKey === handoffKey ? preview.copies : null,
    /** The result of creating the copies. Null if the targets have changed since. */
    result: result?.handoffKey === handoffKey ? result : null,
    /** Message of the last result, which stays after a target was removed. */
    lastMessage: result?.message ?? '',

    addTarget(target: HandoffTarget) {
      // The user may add the same destination again to get another copy there. Discard the stored
      // request ID, so that the service doesn't mistake this for a retry.
      if (areTargetsCopied) discardHandoffRetryId(scope)
      setTargetsCopied(false)
      setResult(null)
      setTargets([...pendingTargets, target])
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
