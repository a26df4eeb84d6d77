import type { Unsaved } from '../../kit/data/index.ts'
import { RequestError } from '../../lib/http.ts'

export interface SaverOptions {
  /**
   * Returns the unsaved input, or a falsy value if everything is saved. The value has to be a
   * different one after each change, because it is compared with the last one.
   */
  getUnsavedInput: () => unknown
  /** Saves the input, and tracks this save itself. Resolves to whether it has worked. */
  save: () => Promise<boolean>
  /**
   * Tracks a queued save from the click until it ends. Otherwise, users who leave in the meantime
   * would be asked whether to discard the input.
   */
  trackQueuedSave: Unsaved['trackSave']
}

/**
 * Creates the click handler of a "Save" button outside a form. If the user changes something and
 * clicks again during a save, the new input is saved right after it. A double click without changes
 * saves once.
 */
export function createSaveHandler(getOptions: () => SaverOptions): () => Promise<boolean> {
  /** The unsaved input when the pending save started. */
  let inputBeingSaved: unknown
  let pendingSave: Promise<boolean> | null = null
  let queuedSave: Promise<boolean> | null = null

  function startSave(): Promise<boolean> {
    const { getUnsavedInput, save } = getOptions()
    inputBeingSaved = getUnsavedInput()
    pendingSave = save().finally(() => (pendingSave = null))
    return pendingSave
  }

  async function saveNewInputAfter(firstSave: Promise<boolean>): Promise<true> {
    let isSaved = await firstSave
    queuedSave = null
    if (isSaved && getOptions().getUnsavedInput()) isSaved = await startSave()
    // Reject, so that `trackQueuedSave` notices the failure. The error has no message, because
    // `save` has already shown its own.
    if (!isSaved) throw new RequestError('', 'aborted')
    return true
  }

  return function handleSaveClick() {
    const firstSave = pendingSave
    if (!firstSave) return startSave()
    const { getUnsavedInput, trackQueuedSave } = getOptions()
    const hasNewInput = getUnsavedInput() !== inputBeingSaved
    if (!hasNewInput) return firstSave
    queuedSave ??= trackQueuedSave(() => saveNewInputAfter(firstSave)).catch(() => false)
    return queuedSave
  }
}
