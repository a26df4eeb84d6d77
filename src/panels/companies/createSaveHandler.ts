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
 * Creates the click handler of a "Save" button outside a form. It returns whether the input was
 * saved. Users can click again during a save:
 *
 * 1. The price is 12. A click saves it.
 * 2. A second click without changes is a double click, and doesn't save again.
 * 3. The user changes the price to 13 and clicks. The 13 is saved as soon as the first save has
 *    ended, but not if that save has failed.
 */
export function createSaveHandler(getOptions: () => SaveHandlerOptions): () => Promise<boolean> {
  let runningSave: { input: unknown; isSaved: Promise<boolean> } | null = null
  let queuedSave: Promise<boolean> | null = null

  function handleSaveClick(): Promise<boolean> {
    if (!runningSave) return startSave()
    const { input, isSaved } = runningSave
    const hasNewInput = getOptions().getUnsavedInput() !== input
    if (!hasNewInput) return isSaved
    queuedSave ??= trackUntilSaved(getOptions().trackQueuedSave, () => saveNewInputAfter(isSaved))
    return queuedSave
  }

  function startSave(): Promise<boolean> {
    const { getUnsavedInput, save } = getOptions()
    const input = getUnsavedInput()
    const isSaved = save().finally(() => (runningSave = null))
    runningSave = { input, isSaved }
    return isSaved
  }

  async function saveNewInputAfter(previousSave: Promise<boolean>): Promise<boolean> {
    const isPreviousInputSaved = await previousSave
    queuedSave = null
    if (!isPreviousInputSaved) return false
    // The user may have undone the change since the click.
    const hasNewInput = Boolean(getOptions().getUnsavedInput())
    return hasNewInput ? startSave() : true
  }

  return handleSaveClick
}

/**
 * Runs `work` with `trackSave`, and returns whether it has worked. `trackSave` only notices a failure
 * if the work throws an error. This one has no message, because `save` has already shown its own.
 */
const trackUntilSaved = (
  trackSave: Unsaved['trackSave'],
  work: () => Promise<boolean>,
): Promise<boolean> =>
  trackSave(async () => {
    if (!(await work())) throw new RequestError('', 'aborted')
  }).then(
    () => true,
    () => false,
  )
