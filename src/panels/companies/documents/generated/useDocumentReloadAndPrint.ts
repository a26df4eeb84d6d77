import { useState } from 'react'
import { useReloadOnResourceChange } from '../../../../kit/context/index.ts'
import type { Action } from '../../../../kit/data/index.ts'
import { pause } from '../../../../lib/pause.ts'
import { loadDocument } from '../documents.ts'
import type { WorkingCopy } from './workingCopy.ts'

const MAX_RELOAD_MS = 5000

/**
 * Reloads the document when someone else has changed it, and before it is printed. Neither happens
 * while there are unsaved changes: the panel delays its reloads, and the print button is disabled.
 * Returns the state of the print preview.
 */
export function useDocumentReloadAndPrint(
  workingCopy: WorkingCopy,
  companyId: number,
  action: Action,
) {
  const [isPrintPreviewOpen, setPrintPreviewOpen] = useState(false)

  /** Keeps changes that the user makes during the request. */
  async function reloadDocument(isStillValid = () => true) {
    const documentBefore = workingCopy.store.getState().document
    const latest = await loadDocument(companyId, documentBefore.id)
    // The panel drops the response if the user has started typing or opened another view.
    if (!isStillValid()) return false
    workingCopy.replaceUnlessChanged(documentBefore, latest)
    return true
  }
  useReloadOnResourceChange(['company_documents'], reloadDocument)

  return {
    isOpen: isPrintPreviewOpen,
    isLoadingLatest: action.isBusy('load latest'),
    open() {
      setPrintPreviewOpen(true)
      // If reloading fails or takes too long, print the current version.
      const reload = reloadDocument().catch(() => {})
      void action.run('load latest', () => Promise.race([reload, pause(MAX_RELOAD_MS)]))
    },
    close: () => setPrintPreviewOpen(false),
  }
}
