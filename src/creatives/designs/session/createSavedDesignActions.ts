import type { StoreApi } from 'zustand/vanilla'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { CreativeDocument } from '../../document/records.ts'
import type { OpenDesign, SavedDesign, SaveRequest } from './designState.ts'

/**
 * Actions that update what is known about the saved version of the open design. They keep unsaved
 * changes, which are in the open document (`undoHistory.value`).
 *
 * A design can have a clickable mockup, in the field `interactive` of its document. The mockup is
 * edited and saved in another tab, "Web & App MockUps".
 */
export function createSavedDesignActions(
  store: StoreApi<OpenDesign>,
  updateDesignState: (changes: Partial<OpenDesign>) => void,
) {
  /**
   * Sets the saved design, and puts its mockup into the open document and into all steps that the
   * user can undo or redo. Otherwise, the next save would overwrite the mockup with an old one.
   */
  function updateSavedDesignAndMockup(saved: SavedDesign) {
    const { undoHistory } = store.getState()
    const { document: savedDocument } = saved
    const insertSavedMockup = (document: CreativeDocument) =>
      savedDocument ? replaceMockup(document, savedDocument.interactive) : document
    updateDesignState({
      saved,
      undoHistory: undoHistory && {
        ...undoHistory,
        value: insertSavedMockup(undoHistory.value),
        past: undoHistory.past.map(insertSavedMockup),
        future: undoHistory.future.map(insertSavedMockup),
      },
    })
  }

  return {
    setUnansweredSave: (unansweredSave: SaveRequest | null) =>
      updateDesignState({ unansweredSave }),
    /**
     * Sets the saved design and the open document, which contains all changes made since. The steps
     * that the user can undo or redo are kept.
     */
    updateSavedDesignAndDocument(saved: SavedDesign, document: CreativeDocument) {
      const { undoHistory } = store.getState()
      if (undoHistory)
        updateDesignState({ saved, undoHistory: { ...undoHistory, value: document } })
    },
    updateSavedDesignAndMockup,
    /**
     * Updates the open design after its mockup was saved in the other tab. Does nothing if anything
     * else in the design has changed, because a realtime event then refreshes the design.
     */
    applyMockupSavedInOtherTab(design: SavedDesign) {
      const { saved } = store.getState()
      if (saved?.id !== design.id || !saved.document || !design.document) return
      const savedDocumentWithNewMockup = replaceMockup(saved.document, design.document.interactive)
      const hasOnlyMockupChanged = sameJsonContent(savedDocumentWithNewMockup, design.document)
      if (hasOnlyMockupChanged) updateSavedDesignAndMockup(design)
    },
  }
}

function replaceMockup(
  document: CreativeDocument,
  newMockup: CreativeDocument['interactive'],
): CreativeDocument {
  if (sameJsonContent(document.interactive, newMockup)) return document
  const { interactive: _, ...documentWithoutMockup } = document
  return { ...documentWithoutMockup, ...(newMockup && { interactive: newMockup }) }
}
