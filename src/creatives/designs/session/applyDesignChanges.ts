import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { getPage, getPages } from '../../document/pages.ts'
import type { CreativeDocument, DesignPage } from '../../document/records.ts'
import type { ControlPane, OpenDesign, SavedDesign } from './designState.ts'

/**
 * Applies changes to the state of the open design, and updates the values that depend on others:
 * `document`, `page`, `selected`, `pane`, `dirty` and `readOnly`.
 */
export function applyDesignChanges(
  previousState: OpenDesign,
  changes: Partial<OpenDesign>,
): OpenDesign {
  const state = { ...previousState, ...changes }
  const document = state.undoHistory?.value ?? null
  // Undoing a step may have removed the current page.
  const page = document && state.page < getPages(document).length ? state.page : 0
  const selected = document ? removeMissingObjects(state.selected, getPage(document, page)) : []
  // Each selection is a new array, so selecting the same object again also switches the tab.
  const hasSelectionChanged = selected !== previousState.selected
  return {
    ...state,
    document,
    page,
    selected,
    pane: hasSelectionChanged ? getPaneForSelection(state.pane, selected) : state.pane,
    dirty: hasUnsavedChanges(document, state.saved),
    readOnly: state.isLocked || state.viewedVersion !== null,
  }
}

/**
 * Removes the IDs of objects that aren't on the page. If all are on the page, returns the same
 * array.
 */
function removeMissingObjects(selected: readonly string[], page: DesignPage): readonly string[] {
  if (selected.length === 0) return selected
  const ids = new Set(page.elements.map(({ id }) => id))
  return selected.every((id) => ids.has(id)) ? selected : selected.filter((id) => ids.has(id))
}

/**
 * Returns which tab of the controls beside the canvas fits the selection, for example "Object"
 * instead of "Canvas" if an object is selected.
 */
function getPaneForSelection(pane: ControlPane, selected: readonly string[]): ControlPane {
  if (selected.length > 0) return pane === 'Canvas' ? 'Object' : pane
  return pane === 'Layers' ? pane : 'Canvas'
}

function hasUnsavedChanges(document: CreativeDocument | null, saved: SavedDesign | null): boolean {
  if (!document) return false
  return !saved?.document || !sameJsonContent(document, saved.document)
}
