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

interface TargetList {
  targets: readonly HandoffTarget[]
  /** Whether the design was already copied to all of these targets. */
  isCopied: boolean
}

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
  const [{ targets, isCopied }, setList] = useState<TargetList>({ targets: [], isCopied: false })
  const [preview, setPreview] = useState<PreviewedHandoff | null>(null)
  const [result, setResult] = useState<HandoffResult | null>(null)
  const runWithAlert = useRunWithAlertAfterLeaving()

  const targetsToExtend = isCopied ? [] : targets
  // This also contains targets that were already copied. Confirming the same list again then repeats
  // the same request, which creates no further copies.
  const handoff = { design_id: designId, expected_revision: revision, targets }
  const handoffKey = JSON.stringify(handoff)
  /** Returns whether a preview or a result belongs to the current version and targets. */
  const isCurrent = (stored: { handoffKey: string }) => stored.handoffKey === handoffKey

  return {
    targets,
    isFull: targetsToExtend.length >= MAX_TARGETS,
    /** The copies that would be created. Null if the targets have changed since they were loaded. */
    previewedCopies: preview && isCurrent(preview) ? preview.copies : null,
    /** The result of creating the copies. Null if the targets have changed since. */
    result: result && isCurrent(result) ? result : null,
    /** Like the message of `result`, but kept if the user removes a target. */
    lastResultMessage: result?.message ?? '',

    addTarget(target: HandoffTarget) {
      // The new list may have the same targets as the copied one, to create further copies there.
      // Discard the stored request ID, so that the service doesn't mistake this for a retry.
      if (isCopied) discardHandoffRetryId(scope)
      setList({ targets: [...targetsToExtend, target], isCopied: false })
      setResult(null)
    },
    removeTarget: (index: number) =>
      setList((list) => ({ ...list, targets: targets.toSpliced(index, 1) })),
    async loadPreview() {
      setResult(null)
      setPreview({ handoffKey, copies: await loadHandoffPreview(handoff) })
    },
    async createCopies() {
      const newResult = await runWithAlert('Destination copies', () =>
        sendDesignToOtherTools(scope, handoff),
      )
      setResult({ handoffKey, ...newResult })
      setList((list) => ({ ...list, isCopied: newResult.isComplete }))
      setPreview(null)
    },
  }
}
