import { useState } from 'react'
import { useStableCallback } from '../../kit/data/index.ts'
import { createSaveHandler, type SaveHandlerOptions } from './createSaveHandler.ts'

/**
 * Returns the click handler for a "Save" button outside a form. Give the button `type="submit"`:
 * other buttons ignore clicks while they are busy, but this one can be clicked again.
 */
export function useSaveHandler(options: SaveHandlerOptions): () => Promise<boolean> {
  // The handler is created only once, because it remembers the running save.
  const getOptions = useStableCallback(() => options)
  const [handleSave] = useState(() => createSaveHandler(getOptions))
  return handleSave
}
