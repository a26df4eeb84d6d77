import { createStore } from 'zustand/vanilla'
import { recordChange, redo, startHistory, undo } from '../../../kit/data/history.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { prunePrototypeLinks } from '../../document/links.ts'
import type { CreativeDocument, DesignRevision } from '../../document/records.ts'
import type { SectionName } from '../defineDesignStudioSection.ts'
import { applyDesignChanges } from './applyDesignChanges.ts'
import { createGestureActions } from './createGestureActions.ts'
import { createDesignViewActions } from './createDesignViewActions.ts'
import { createSavedDesignActions } from './createSavedDesignActions.ts'
import type { CanvasTool, ChangeOptions, OpenDesign, SavedDesign } from './designState.ts'
import {
  INITIAL_STATE,
  RESET_ON_EVERY_OPENING,
  RESET_ON_OPENING_ANOTHER_PAGE,
  RESET_ON_PAGE_CHANGE,
  RESET_ON_TOOL_CHANGE,
} from './initialState.ts'

export type DesignSession = ReturnType<typeof createDesignSession>

/**
 * Creates the store for the open design, with its basic actions. Other actions are plain functions
 * in other files.
 */
export function createDesignSession(onPrototypeLinksRemoved: () => void = () => {}) {
  const store = createStore<OpenDesign>(() => INITIAL_STATE)
  /** Changes the state, and updates the values that depend on it, such as `dirty`. */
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
     * Tracks the latest action of `runExclusive` in `runExclusive.ts`, so that the response to an
     * earlier one is ignored. Call `invalidate` when the user opens or closes a design without
     * `runExclusive`.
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
        ...RESET_ON_EVERY_OPENING,
        ...(!isSamePage && RESET_ON_OPENING_ANOTHER_PAGE),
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

    /** Changes the document in one step that can be undone. */
    change(document: CreativeDocument, { undoStep }: ChangeOptions = {}) {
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
        updateDesignState({ page, selected: [], ...RESET_ON_PAGE_CHANGE })
    },
    showSection(section: SectionName) {
      session.endGesture()
      updateDesignState({ section })
    },
    /** Selects objects by their IDs. The controls beside the canvas show the last one. */
    select: (selected: readonly string[]) => updateDesignState({ selected }),
    pickTool(tool: CanvasTool) {
      session.endGesture()
      updateDesignState({ tool, ...RESET_ON_TOOL_CHANGE })
    },

    openSearch() {
      const { searchRequestCount, viewedVersion } = store.getState()
      if (viewedVersion) return
      session.showSection('Design')
      updateDesignState({ searchRequestCount: searchRequestCount + 1 })
    },
    /** Displays an earlier version of the design. Null returns to the current one. */
    showVersion: (viewedVersion: DesignRevision | null) =>
      updateDesignState({
        viewedVersion,
        section: 'Design',
        page: 0,
        selected: [],
      }),
    /**
     * Makes the design read-only while another document is loading, because the user's changes
     * would be lost when that document opens.
     */
    setLocked(isLocked: boolean) {
      if (isLocked) session.endGesture()
      updateDesignState({ isLocked })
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
