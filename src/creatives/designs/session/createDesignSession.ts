import { createStore } from 'zustand/vanilla'
import { recordChange, redo, startHistory, undo } from '../../../kit/data/history.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { prunePrototypeLinks } from '../../document/links.ts'
import { getPage, getPages } from '../../document/pages.ts'
import type { CreativeDocument, DesignRevision } from '../../document/records.ts'
import type { SectionName } from '../defineDesignStudioSection.ts'
import { createGestureActions } from './createGestureActions.ts'
import { createDesignViewActions } from './createDesignViewActions.ts'
import { createSavedDesignActions } from './createSavedDesignActions.ts'
import {
  INITIAL_PAGE_VIEW,
  INITIAL_STATE,
  INITIAL_DESIGN_VIEW,
  NO_DESIGN,
  NO_SKETCH,
  type CanvasTool,
  type ControlPane,
  type OpenDesign,
  type SavedDesign,
} from './designState.ts'

export type DesignSession = ReturnType<typeof createDesignSession>

/**
 * Creates the store for the open design, with its basic actions. Other actions are plain functions
 * in other files.
 */
export function createDesignSession(onPrototypeLinksRemoved: () => void = () => {}) {
  const store = createStore<OpenDesign>(() => INITIAL_STATE)
  /**
   * Changes to the document (`undoHistory`), the saved design, the page or the selection need this
   * function, because other values depend on them. For others, `store.setState` is enough.
   */
  const updateDesignState = (changes: Partial<OpenDesign>) =>
    store.setState(applyDesignChanges(store.getState(), changes))
  const applyUndoOrRedo = (undoOrRedo: typeof undo) => {
    session.endGesture()
    const { undoHistory, readOnly } = store.getState()
    if (undoHistory && !readOnly) updateDesignState({ undoHistory: undoOrRedo(undoHistory) })
  }

  const session = {
    getState: store.getState,
    subscribe: store.subscribe,
    ...createDesignViewActions(store),
    ...createGestureActions(store),
    ...createSavedDesignActions(store, updateDesignState),
    /**
     * Tracks the latest request that loads or saves a design. The response to an earlier one is
     * ignored.
     */
    latestRequest: createLatestRequestTracker(),

    /**
     * Opens a design in place of the current one. Without `saved`, it is a new design. If the same
     * page is opened in a newer revision, the selection and the view are kept.
     */
    open({
      saved = null,
      document = saved?.document ?? null,
      section = 'Design',
      page = 0,
    }: OpenDesignOptions) {
      session.cancelGesture()
      const previousState = store.getState()
      const isSamePage =
        saved !== null && saved.id === previousState.saved?.id && page === previousState.page
      updateDesignState({
        ...NO_DESIGN,
        ...(!isSamePage && INITIAL_DESIGN_VIEW),
        undoHistory: document && startHistory(document),
        saved,
        section,
        page,
      })
    },
    /** Closes the design, so that the list of designs is displayed. */
    close() {
      session.cancelGesture()
      updateDesignState(INITIAL_STATE)
    },

    /**
     * Changes the document in one step that can be undone. Quick successive changes with the same
     * `undoStep`, such as "text 12", are combined into one step.
     */
    change(document: CreativeDocument, undoStep?: string) {
      const { undoHistory, readOnly } = store.getState()
      if (!undoHistory || readOnly) return
      const pruned = prunePrototypeLinks(undoHistory.value, document)
      if (sameJsonContent(pruned, undoHistory.value)) return
      updateDesignState({ undoHistory: recordChange(undoHistory, pruned, undoStep) })
      if (pruned !== document) onPrototypeLinksRemoved()
    },
    undo: () => applyUndoOrRedo(undo),
    redo: () => applyUndoOrRedo(redo),

    showPage(page: number) {
      session.endGesture()
      if (page !== store.getState().page)
        updateDesignState({ page, selected: [], ...INITIAL_PAGE_VIEW })
    },
    showSection(section: SectionName) {
      session.endGesture()
      updateDesignState({ section })
    },
    /** Selects objects by their IDs. The controls beside the canvas show the last one. */
    select: (selected: readonly string[]) => updateDesignState({ selected }),
    pickTool(tool: CanvasTool) {
      session.endGesture()
      store.setState({ tool, ...NO_SKETCH })
    },

    openSearch() {
      const { searchRequestCount, viewedVersion } = store.getState()
      if (viewedVersion) return
      session.showSection('Design')
      store.setState({ searchRequestCount: searchRequestCount + 1 })
    },
    /** Displays an earlier version of the design. Null returns to the current one. */
    showVersion: (viewedVersion: DesignRevision | null) =>
      updateDesignState({
        viewedVersion,
        readOnly: viewedVersion !== null,
        section: 'Design',
        page: 0,
        selected: [],
      }),
    /**
     * Makes the design read-only while another document is loading, because the user's changes
     * would be lost when that document opens.
     */
    setReadOnly(isOn: boolean) {
      if (isOn) session.endGesture()
      updateDesignState({ readOnly: isOn || store.getState().viewedVersion !== null })
    },
  }
  return session
}

/** Returns the number of screen pixels for each pixel of the page. */
export const getCanvasScale = ({ zoom, fitScale }: Pick<OpenDesign, 'zoom' | 'fitScale'>): number =>
  zoom === 'fit' ? fitScale : zoom / 100

interface OpenDesignOptions {
  saved?: SavedDesign | null
  /** The document with unsaved changes. Defaults to the document of `saved`. */
  document?: CreativeDocument | null
  section?: SectionName | undefined
  page?: number
}

/** Applies changes to the state, and updates the values that depend on them. */
function applyDesignChanges(previousState: OpenDesign, changes: Partial<OpenDesign>): OpenDesign {
  const nextState = { ...previousState, ...changes }
  const document = nextState.undoHistory?.value ?? null
  // Undoing a step may have removed the current page or a selected object.
  const page = document && nextState.page < getPages(document).length ? nextState.page : 0
  const selected = document ? keepExistingObjectIds(nextState.selected, document, page) : []
  // If the selection is unchanged, keep the tab that the user has chosen.
  const isSelectionUnchanged = selected === previousState.selected
  const pane = isSelectionUnchanged ? nextState.pane : getPaneForSelection(nextState.pane, selected)
  const dirty = hasUnsavedChanges(document, nextState.saved)
  return { ...nextState, document, page, selected, pane, dirty }
}

function hasUnsavedChanges(document: CreativeDocument | null, saved: SavedDesign | null): boolean {
  if (!document) return false
  return !saved?.document || !sameJsonContent(document, saved.document)
}

/**
 * Removes the IDs of objects that aren't on the page. If all of them are, returns the same array,
 * because `applyDesignChanges` compares it to find out whether the selection has changed.
 */
function keepExistingObjectIds(
  selected: readonly string[],
  document: CreativeDocument,
  page: number,
) {
  if (selected.length === 0) return selected
  const ids = new Set(getPage(document, page).elements.map(({ id }) => id))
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
