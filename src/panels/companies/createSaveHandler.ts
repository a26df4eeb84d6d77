import type { Unsaved } from '../../kit/data/index.ts'
import { RequestError } from '../../lib/http.ts'

export interface SaveHandlerOptions {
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
 * saves once. The handler returns whether the input was saved.
 */
export function createSaveHandler(getOptions: () => SaveHandlerOptions): () => Promise<boolean> {
  /** The running save, and the input that it saves. */
  let currentSave: { input: unknown; isSaved: Promise<boolean> } | null = null
  /** The save that starts after the current one, because the user has changed something since. */
  let nextSave: Promise<boolean> | null = null

  function handleSaveClick(): Promise<boolean> {
    if (!currentSave) return startSave()
    const hasNewInput = getOptions().getUnsavedInput() !== currentSave.input
    if (!hasNewInput) return currentSave.isSaved
    nextSave ??= saveNewInputAfter(currentSave.isSaved)
    return nextSave
  }

  function startSave(): Promise<boolean> {
    const { getUnsavedInput, save } = getOptions()
    const input = getUnsavedInput()
    const isSaved = save().finally(() => (currentSave = null))
    currentSave = { input, isSaved }
    return isSaved
  }

  function saveNewInputAfter(firstSave: Promise<boolean>): Promise<boolean> {
    return trackResult(async () => {
      const isFirstSaved = await firstSave
      nextSave = null
      if (!isFirstSaved) return false
      const hasNewInput = Boolean(getOptions().getUnsavedInput())
      return hasNewInput ? startSave() : true
    })
  }

  /**
   * Calls `queuedSave` with `trackQueuedSave`, which only notices failures that reject. That's why
   * this converts the result `false` to an error and back.
   */
  function trackResult(queuedSave: () => Promise<boolean>): Promise<boolean> {
    const saveOrThrow = async () => {
      // The error has no message, because `save` has already shown its own.
      if (!(await queuedSave())) throw new RequestError('', 'aborted')
      return true
    }
    return getOptions()
      .trackQueuedSave(saveOrThrow)
      .catch(() => false)
  }

  return handleSaveClick
}
