import {
  patchLatestRecord,
  useUnsavedWorkTracker,
  type Action,
} from '../../../../kit/data/index.ts'
import { useSaveHandler } from '../../useSaveHandler.ts'
import { loadDocument, saveDocument } from '../documents.ts'
import type { OpenDocument } from '../records.ts'
import {
  getDocumentRequestBody,
  hasUnsavedDocumentChanges,
  type WorkingCopy,
} from './workingCopy.ts'

/**
 * Tracks the unsaved changes to a generated document. Returns the click handler for "Save
 * changes", and `confirmDiscard`, which asks before the user leaves the document.
 */
export function useDocumentSave(
  workingCopy: WorkingCopy,
  { companyId, id }: { companyId: number; id: number },
  action: Action,
  onSaved: (document: OpenDocument) => void,
) {
  /**
   * Returns the state of the working copy, or null if it has no unsaved changes. Each change creates
   * a new state, so the save handler can tell whether a second click has anything new to save.
   */
  const getUnsavedState = () => {
    const state = workingCopy.store.getState()
    return hasUnsavedDocumentChanges(state) ? state : null
  }
  const unsaved = useUnsavedWorkTracker(getUnsavedState)

  const mergeAndSendDocument = () =>
    patchLatestRecord(
      () => loadDocument(companyId, id),
      workingCopy.mergeInto,
      (merged) => saveDocument(companyId, id, getDocumentRequestBody(merged)),
    )

  const saveDocumentChanges = () =>
    action.run('save', async () => {
      const { name } = workingCopy.store.getState().document
      if (!name.trim()) throw new Error('Enter a document name.')
      const storedDocument = await unsaved.save(mergeAndSendDocument)
      workingCopy.markSaved(storedDocument)
      onSaved(storedDocument)
    })

  const handleSaveClick = useSaveHandler({
    getUnsavedInput: getUnsavedState,
    save: saveDocumentChanges,
    // A click during a save starts another save after it. Track that one from the click on, so that
    // users who leave before it starts aren't asked whether to discard their changes.
    trackQueuedSave: unsaved.save,
  })
  return { handleSaveClick, confirmDiscard: unsaved.confirmDiscard }
}
