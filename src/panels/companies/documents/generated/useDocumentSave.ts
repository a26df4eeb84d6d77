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

interface DocumentSaveOptions {
  workingCopy: WorkingCopy
  companyId: number
  documentId: number
  action: Action
  onSaved: (document: OpenDocument) => void
}

/**
 * Returns the click handler for "Save changes", and `confirmDiscard`, which asks about unsaved
 * changes before the user leaves the document.
 *
 * A click loads the latest version of the document, merges the user's changes into it, and saves the
 * result. If the user changes something and clicks again during this, it's saved right afterwards.
 */
export function useDocumentSave(options: DocumentSaveOptions) {
  const { workingCopy, companyId, documentId, action } = options
  /** Returns null if everything is saved. Each change creates a new state. */
  const getUnsavedState = () => {
    const state = workingCopy.store.getState()
    return hasUnsavedDocumentChanges(state) ? state : null
  }
  const unsavedWork = useUnsavedWorkTracker(getUnsavedState)

  const handleSaveClick = useSaveHandler({
    action,
    unsavedWork,
    getUnsavedInput: getUnsavedState,
    validate() {
      const { name } = workingCopy.store.getState().document
      if (!name.trim()) throw new Error('Enter a document name.')
    },
    send: () =>
      patchLatestRecord({
        loadLatest: () => loadDocument(companyId, documentId),
        changes: workingCopy.mergeInto,
        save: (merged) => saveDocument(companyId, documentId, getDocumentRequestBody(merged)),
      }),
    onSaved(storedDocument) {
      workingCopy.markSaved(storedDocument)
      options.onSaved(storedDocument)
    },
  })
  return { handleSaveClick, confirmDiscard: unsavedWork.confirmDiscard }
}
