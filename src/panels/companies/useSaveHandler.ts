import { useState } from 'react'
import { useStableCallback, type Action, type Unsaved } from '../../kit/data/index.ts'
import { createSaveHandler, type SaveHandlerOptions } from './createSaveHandler.ts'

interface Options<Saved> extends Pick<SaveHandlerOptions, 'getUnsavedInput'> {
  /** Runs each save as the action "save". */
  action: Action
  /** Tracks each save until the response arrives. */
  unsavedWork: Unsaved
  /** Throws an error if the input can't be saved. It is then not sent. */
  validate?: () => void
  /** Sends the unsaved input to the service. */
  send: () => Promise<Saved>
  onSaved: (saved: Saved) => void
}

/**
 * Returns the click handler for a "Save" button outside a form. Give the button `type="submit"`:
 * other buttons ignore clicks while they are busy, but this one can be clicked again.
 */
export function useSaveHandler<Saved>(options: Options<Saved>): () => Promise<boolean> {
  const { getUnsavedInput, action, unsavedWork, validate, send, onSaved } = options
  // The handler is created only once, because it remembers the running save.
  const getOptions = useStableCallback(() => ({
    getUnsavedInput,
    save: () =>
      action.run('save', async () => {
        validate?.()
        onSaved(await unsavedWork.trackSave(send))
      }),
    trackQueuedSave: unsavedWork.trackSave,
  }))
  const [handleSave] = useState(() => createSaveHandler(getOptions))
  return handleSave
}
