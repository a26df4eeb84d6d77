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
  const { workingCopy, companyId, documentId, action, onSaved } = options
  /** Returns null if everything is saved. Each change creates a new state. */
  const getUnsavedState = () => {
    const state = workingCopy.store.getState()
    return hasUnsavedDocumentChanges(state) ? state : null
  }
  const unsavedWork = useUnsavedWorkTracker(getUnsavedState)

  const saveChanges = async () => {
    const { name } = workingCopy.store.getState().document
    if (!name.trim()) throw new Error('Enter a document name.')
    const loadLatest = () => loadDocument(companyId, documentId)
    const saveMerged = (merged: OpenDocument) =>
      saveDocument(companyId, documentId, getDocumentRequestBody(merged))
    const storedDocument = await unsavedWork.trackSave(() =>
      patchLatestRecord(loadLatest, workingCopy.mergeInto, saveMerged),
    )
    workingCopy.markSaved(storedDocument)
    onSaved(storedDocument)
  }

  const handleSaveClick = useSaveHandler({
    getUnsavedInput: getUnsavedState,
    save: () => action.run('save', saveChanges),
    // `saveChanges` tracks itself, but only from when it starts. A queued save has to wait for the
    // previous one, and is tracked during that time, too.
    trackQueuedSave: unsavedWork.trackSave,
  })
  return { handleSaveClick, confirmDiscard: unsavedWork.confirmDiscard }
}
