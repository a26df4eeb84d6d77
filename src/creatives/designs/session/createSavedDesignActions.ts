import type { StoreApi } from 'zustand/vanilla'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { CreativeDocument } from '../../document/records.ts'
import type { OpenDesign, SavedDesign, SaveRequest } from './designState.ts'

/**
 * Actions that update what is known about the saved version of the open design. Unsaved changes are
 * always kept.
 */
export function createSavedDesignActions(
  store: StoreApi<OpenDesign>,
  updateDesignState: (changes: Partial<OpenDesign>) => void,
) {
  /**
   * Updates the saved design and keeps unsaved changes. The document also gets the saved clickable
   * mockup, which is edited in the "Web & App MockUps" tab. Otherwise, the next save of the design
   * would overwrite the mockup with an old one.
   */
  function replaceSavedKeepingChanges(saved: SavedDesign) {
    const { undoHistory } = store.getState()
    const copySavedMockupInto = (document: CreativeDocument) =>
      copyInteractiveMockup(document, saved.document)
    updateDesignState({
      saved,
      undoHistory: undoHistory && {
        ...undoHistory,
        value: copySavedMockupInto(undoHistory.value),
        past: undoHistory.past.map(copySavedMockupInto),
        future: undoHistory.future.map(copySavedMockupInto),
      },
    })
  }

  return {
    setUnansweredSave: (unansweredSave: SaveRequest | null) => store.setState({ unansweredSave }),
    /**
     * Called after a save. Sets the saved design, and the document with all changes made since. The
     * undo history is kept.
     */
    finishSave(saved: SavedDesign, document: CreativeDocument) {
      const { undoHistory } = store.getState()
      if (undoHistory)
        updateDesignState({ saved, undoHistory: { ...undoHistory, value: document } })
    },
    replaceSavedKeepingChanges,
    /**
     * Updates the open design after its clickable mockup was saved in the "Web & App MockUps" tab.
     * Does nothing if anything else in the design has changed, because a realtime event then
     * refreshes the design.
     */
    applyMockupSavedInOtherTab(design: SavedDesign) {
      const { saved } = store.getState()
      if (saved?.id !== design.id || !saved.document) return
      const updatedDocument = copyInteractiveMockup(saved.document, design.document)
      if (sameJsonContent(updatedDocument, design.document)) replaceSavedKeepingChanges(design)
    },
  }
}

function copyInteractiveMockup(
  document: CreativeDocument,
  mockupSource: CreativeDocument | undefined,
): CreativeDocument {
  if (!mockupSource || sameJsonContent(document.interactive, mockupSource.interactive))
    return document
  const { interactive: _, ...rest } = document
  return { ...rest, ...(mockupSource.interactive && { interactive: mockupSource.interactive }) }
}
