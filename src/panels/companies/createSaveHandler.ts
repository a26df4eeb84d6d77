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
  let runningSave: { input: unknown; isSaved: Promise<boolean> } | null = null
  let queuedSave: Promise<boolean> | null = null

  function handleSaveClick(): Promise<boolean> {
    if (!runningSave) return startSave()
    const hasNewInput = getOptions().getUnsavedInput() !== runningSave.input
    if (!hasNewInput) return runningSave.isSaved
    queuedSave ??= queueSaveAfter(runningSave.isSaved)
    return queuedSave
  }

  function startSave(): Promise<boolean> {
    const { getUnsavedInput, save } = getOptions()
    const input = getUnsavedInput()
    const isSaved = save().finally(() => (runningSave = null))
    runningSave = { input, isSaved }
    return isSaved
  }

  function queueSaveAfter(previousSave: Promise<boolean>): Promise<boolean> {
    const saveNewInput = async () => {
      let isSaved = await previousSave
      queuedSave = null
      // The user may have undone the change since the click.
      if (isSaved && getOptions().getUnsavedInput()) isSaved = await startSave()
      // `trackQueuedSave` only notices a failure if this rejects. The error has no message, because
      // `save` has already shown its own.
      if (!isSaved) throw new RequestError('', 'aborted')
    }
    return getOptions()
      .trackQueuedSave(saveNewInput)
      .then(
        () => true,
        () => false,
      )
  }

  return handleSaveClick
}
