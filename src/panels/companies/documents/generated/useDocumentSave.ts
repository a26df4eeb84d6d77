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
  copy: WorkingCopy,
  { companyId, id }: { companyId: number; id: number },
  action: Action,
  onSaved: (document: OpenDocument) => void,
) {
  const getUnsavedInput = () => {
    const current = copy.store.getState()
    return hasUnsavedDocumentChanges(current) && current
  }
  const unsaved = useUnsavedWorkTracker(getUnsavedInput)

  const saveDocumentChanges = () =>
    action.run('save', async () => {
      if (!copy.store.getState().document.name.trim()) throw new Error('Enter a document name.')
      const storedDocument = await unsaved.save(() =>
        patchLatestRecord(
          () => loadDocument(companyId, id),
          copy.mergeInto,
          (merged) => saveDocument(companyId, id, getDocumentRequestBody(merged)),
        ),
      )
      copy.markSaved(storedDocument)
      onSaved(storedDocument)
    })

  const handleSaveClick = useSaveHandler({
    getUnsavedInput,
    save: saveDocumentChanges,
    trackQueuedSave: unsaved.save,
  })
  return { handleSaveClick, confirmDiscard: unsaved.confirmDiscard }
}
