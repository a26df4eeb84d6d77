import { createStore } from 'zustand/vanilla'
import {
  recordChange,
  redo,
  startHistory,
  undo,
  type UndoHistory,
} from '../../../kit/data/history.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { prunePrototypeLinks } from '../../document/links.ts'
import { getPage } from '../../document/pages.ts'
import type {
  CreativeDesign,
  CreativeDocument,
  DesignElement,
  DesignRevision,
  PageGuide,
} from '../../document/records.ts'
import type { DrawnPath } from '../../geometry/paths.ts'
import type { SectionName } from '../defineDesignStudioSection.ts'
import type { ExportFormat } from '../download/formats.ts'
import type { ArtworkTarget } from './artwork.ts'

/**
 * The design as it was last saved by the service. For a recovered draft, only its id and revision
 * may be known.
 */
export type SavedDesign = Pick<CreativeDesign, 'id' | 'revision'> & Partial<CreativeDesign>

/**
 * A save request that was sent for a design. Until there is a response, saving the same content
 * again repeats the same request, so that the design isn't stored twice.
 */
export interface SentDesign {
  document: CreativeDocument
  request: string
}

export type CanvasTool = 'select' | 'hand' | 'pen' | 'freehand' | 'line' | 'zoom' | 'points'

/** The tabs of the controls beside the canvas. */
export type ControlPane = 'Object' | 'Arrange' | 'Canvas' | 'Layers'

/** The zoom of the canvas in percent. "fit" makes the page as large as the canvas allows. */
export type Zoom = 'fit' | number

/**
 * A running interaction with the pointer on the canvas. `end` applies its result, `cancel` discards
 * it.
 */
export interface Gesture {
  end: () => void
  cancel: () => void
}

/**
 * Objects of the page by ID, as they are displayed while the user drags them. The document only
 * changes when the gesture ends.
 */
type LiveObjects = ReadonlyMap<string, DesignElement>

/** A file that the service has exported from a saved design. */
export interface ExportedFile {
  id: number
  format: string
  title: string
  /** Size of the exported page, in pixels. */
  width: number
  height: number
  /** ID of the design that was exported. */
  design: number
  revision: number
}

interface Output {
  /** Whether the dialog with the download options is open. */
  isOpen: boolean
  /**
   * Text next to the save button of the download dialog, if the design has to be saved first. If
   * it's empty, a default text is displayed.
   */
  hint: string
  format: ExportFormat
  last: ExportedFile | null
  /** The exported file that the user is checking before printing it. */
  reviewed: ExportedFile | null
}

/** Options for the canvas, which the user sets with checkboxes beside it. */
interface CanvasOptions {
  /** Whether lines are displayed at one and two thirds of the page's width and height. */
  thirds: boolean
  /** Whether each click adds an object to the selection or removes it, as if Shift was held. */
  selectsMany: boolean
  /** Whether moved objects snap to the edges and the middle of the page and of other objects. */
  snapsToObjects: boolean
  /** Whether the pen and the freehand tool draw closed shapes instead of lines. */
  closesPaths: boolean
}

/** Temporary state of the current canvas tool, which isn't part of the document. */
interface Sketch {
  /** The line that is being drawn, in coordinates of the page. */
  drawn: DrawnPath | null
  /** Index of the selected point in the path that is being edited. */
  pathPoint: number | null
  /** The guide that is being dragged. A new guide isn't on the page yet. */
  guide: PageGuide | null
}

export interface OpenDesign extends Sketch, CanvasOptions {
  /** The design including unsaved changes. Null while the list of designs is displayed. */
  document: CreativeDocument | null
  /** The design as it was last saved. Null if it was never saved. */
  saved: SavedDesign | null
  /** Index of the current page: 0 is the document itself, 1 the first of its `pages`. */
  page: number
  section: SectionName
  /**
   * The last save request without a response. The service may or may not have stored the design.
   */
  unanswered: SentDesign | null
  /** Whether the document has unsaved changes. */
  dirty: boolean
  /** The history for undo and redo. */
  undoHistory: UndoHistory<CreativeDocument> | null
  /**
   * An earlier version of the design that is displayed. The design is read-only in the meantime.
   */
  viewedVersion: DesignRevision | null
  /**
   * Whether editing is disabled, because an earlier version is displayed or another design is
   * loading.
   */
  readOnly: boolean

  /**
   * The IDs of the selected objects. The controls beside the canvas show the object that was
   * selected last.
   */
  selected: readonly string[]
  pane: ControlPane
  tool: CanvasTool
  zoom: Zoom
  /** The scale at which the whole page fits on the canvas. */
  fitScale: number
  /**
   * How far the page was panned, in screen pixels. Setting a new object with 0 and 0 also resets
   * the scroll position.
   */
  pan: { x: number; y: number }
  gesture: Gesture | null
  liveObjects: LiveObjects
  output: Output
  /** Whether a fallback font is displayed, because a web font couldn't be loaded. */
  isFontMissing: boolean
  /** Set while the user chooses a picture for the page, or for one of its objects. */
  artworkPicker: { target: ArtworkTarget | null } | null
  /**
   * Number of times the user has requested the search within the design since the search was
   * opened. Each request focuses the search field. 0 while the search is closed.
   */
  searchRequestCount: number
  /** The text that the user is searching for in the design. */
  query: string
  /** Distance from the edge of the page, in pixels, for objects that are aligned to it. */
  edgeGap: number
}

export type DesignSession = ReturnType<typeof createDesignSession>

/**
 * Creates the store for the open design, with its basic actions. Other actions are plain functions
 * in other files.
 */
export function createDesignSession(onPrototypeLinksRemoved: () => void = () => {}) {
  const store = createStore<OpenDesign>(() => INITIAL_STATE)
  const updateDesignState = (changes: Partial<OpenDesign>) => {
    const nextState = { ...store.getState(), ...changes }
    const document = nextState.undoHistory?.value ?? null
    const page = document?.pages?.[nextState.page - 1] ? nextState.page : 0
    const selected = document ? keepExistingObjectIds(nextState.selected, document, page) : []
    const pane =
      selected === store.getState().selected
        ? nextState.pane
        : getPaneForSelection(nextState.pane, selected)
    const dirty = hasUnsavedChanges(document, nextState.saved)
    store.setState({ ...nextState, document, page, selected, pane, dirty })
  }
  const applyUndoOrRedo = (undoOrRedo: typeof undo) => {
    session.endGesture()
    const { undoHistory, readOnly } = store.getState()
    if (undoHistory && !readOnly) updateDesignState({ undoHistory: undoOrRedo(undoHistory) })
  }

  const session = {
    getState: store.getState,
    subscribe: store.subscribe,
    /**
     * Tracks the latest request that loads or saves a design. The response to an earlier one is
     * ignored.
     */
    latest: createLatestRequestTracker(),

    /**
     * Opens a design in place of the current one. Without `saved`, it is a new design. If the same
     * design is opened in a newer revision, the selection and the view are kept.
     */
    open({
      saved = null,
      document = saved?.document ?? null,
      section = 'Design',
      page = 0,
    }: OpenDesignOptions) {
      session.cancelGesture()
      const previousState = store.getState()
      const isSameDesign =
        saved !== null && saved.id === previousState.saved?.id && page === previousState.page
      const { fitScale, selected, pane, tool, zoom, pan, output, drawn, pathPoint } = previousState
      const { thirds, selectsMany, snapsToObjects, closesPaths, query, edgeGap } = previousState
      const settings = {
        fitScale,
        thirds,
        selectsMany,
        snapsToObjects,
        closesPaths,
        query,
        edgeGap,
      }
      const view = { selected, pane, tool, zoom, pan, output, drawn, pathPoint }
      const undoHistory = document && startHistory(document)
      updateDesignState({
        ...INITIAL_STATE,
        ...(isSameDesign && view),
        ...settings,
        undoHistory,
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
     * Called after a save. Sets the saved design, and the document with all changes made since. The
     * undo history is kept.
     */
    finishSave(saved: SavedDesign, document: CreativeDocument) {
      const { undoHistory } = store.getState()
      if (undoHistory)
        updateDesignState({ saved, undoHistory: { ...undoHistory, value: document } })
    },
    setUnanswered: (unanswered: SentDesign | null) => store.setState({ unanswered }),
    /**
     * Updates the saved design and keeps unsaved changes. The document also gets the saved
     * clickable mockup, which is edited in the "Web & App MockUps" tab. Otherwise, the next save of
     * the design would overwrite the mockup with an old one.
     */
    updateSaved(saved: SavedDesign) {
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
    },
    /**
     * Updates the open design after its clickable mockup was saved in the "Web & App MockUps" tab.
     * Does nothing if anything else in the design has changed, because a realtime event then
     * refreshes the design.
     */
    updateMockup(design: SavedDesign) {
      const { saved } = store.getState()
      if (saved?.id !== design.id || !saved.document) return
      const updatedDocument = copyInteractiveMockup(saved.document, design.document)
      if (sameJsonContent(updatedDocument, design.document)) session.updateSaved(design)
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
      if (page !== store.getState().page) updateDesignState({ page, selected: [], ...DEFAULT_VIEW })
    },
    showSection(section: SectionName) {
      session.endGesture()
      updateDesignState({ section })
    },
    /** Selects objects by their IDs. The controls beside the canvas show the last one. */
    select: (selected: readonly string[]) => updateDesignState({ selected }),
    showPane: (pane: ControlPane) => store.setState({ pane }),
    pickTool(tool: CanvasTool) {
      session.endGesture()
      store.setState({ tool, ...NO_SKETCH })
    },
    changeSketch: (sketch: Partial<Sketch>) => store.setState(sketch),
    zoomTo: (zoom: Zoom) =>
      store.setState({ zoom, ...(zoom === 'fit' && { pan: { x: 0, y: 0 } }) }),
    panTo: (pan: OpenDesign['pan']) => store.setState({ pan }),
    setOptions: (options: Partial<CanvasOptions>) => store.setState(options),
    /**
     * Sets the scale at which the whole page fits on the canvas. Called when the canvas has been
     * measured.
     */
    setFitScale: (fitScale: number) => store.setState({ fitScale: Math.max(0.01, fitScale) }),

    /** Starts a gesture. Any earlier gesture ends first, and every other action ends this one. */
    beginGesture(gesture: Gesture) {
      session.endGesture()
      store.setState({ gesture })
    },
    /**
     * Until the gesture ends, displays these changed versions of objects instead of the versions in
     * the document.
     */
    showLiveObjects: (objects: readonly DesignElement[]) =>
      store.setState({ liveObjects: new Map(objects.map((object) => [object.id, object])) }),
    /** Ends the gesture and applies its result to the document. */
    endGesture: () => endOrCancelGesture('end'),
    cancelGesture: () => endOrCancelGesture('cancel'),

    setArtworkPicker: (artworkPicker: OpenDesign['artworkPicker']) =>
      store.setState({ artworkPicker }),
    setFontMissing: (isFontMissing: boolean) => store.setState({ isFontMissing }),
    openSearch() {
      const { searchRequestCount, viewedVersion } = store.getState()
      if (viewedVersion) return
      session.showSection('Design')
      store.setState({ searchRequestCount: searchRequestCount + 1 })
    },
    setQuery: (query: string) => store.setState({ query }),
    closeSearch: () => store.setState({ searchRequestCount: 0 }),
    setEdgeGap: (edgeGap: number) => store.setState({ edgeGap }),
    changeOutput: (part: Partial<Output>) =>
      store.setState(({ output }) => ({ output: { ...output, ...part } })),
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

  function endOrCancelGesture(outcome: keyof Gesture) {
    const { gesture } = store.getState()
    if (!gesture) return
    store.setState({ gesture: null })
    gesture[outcome]()
    store.setState({ liveObjects: NO_OBJECTS })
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

const NO_OBJECTS: LiveObjects = new Map()

const NO_SKETCH: Sketch = { drawn: null, pathPoint: null, guide: null }

const DEFAULT_VIEW = { tool: 'select', pan: { x: 0, y: 0 }, ...NO_SKETCH } as const

const INITIAL_STATE: OpenDesign = {
  document: null,
  saved: null,
  unanswered: null,
  page: 0,
  section: 'Design',
  dirty: false,
  undoHistory: null,
  viewedVersion: null,
  readOnly: false,
  selected: [],
  pane: 'Canvas',
  zoom: 'fit',
  fitScale: 1,
  gesture: null,
  liveObjects: NO_OBJECTS,
  output: { isOpen: false, hint: '', format: 'pdf', last: null, reviewed: null },
  thirds: false,
  selectsMany: false,
  snapsToObjects: true,
  closesPaths: true,
  isFontMissing: false,
  artworkPicker: null,
  searchRequestCount: 0,
  query: '',
  edgeGap: 24,
  ...DEFAULT_VIEW,
}

function copyInteractiveMockup(
  document: CreativeDocument,
  mockupSource: CreativeDocument | undefined,
) {
  if (!mockupSource || sameJsonContent(document.interactive, mockupSource.interactive))
    return document
  const { interactive: _, ...rest } = document
  return { ...rest, ...(mockupSource.interactive && { interactive: mockupSource.interactive }) }
}

const hasUnsavedChanges = (document: CreativeDocument | null, saved: SavedDesign | null): boolean =>
  document !== null && !(saved?.document && sameJsonContent(document, saved.document))

/**
 * Returns which tab of the controls beside the canvas fits the selection, for example "Object"
 * instead of "Canvas" if an object is selected.
 */
function getPaneForSelection(pane: ControlPane, selected: readonly string[]): ControlPane {
  if (selected.length > 0) return pane === 'Canvas' ? 'Object' : pane
  return pane === 'Layers' ? pane : 'Canvas'
}

function keepExistingObjectIds(
  selected: readonly string[],
  document: CreativeDocument,
  page: number,
) {
  if (selected.length === 0) return selected
  const ids = new Set(getPage(document, page).elements.map(({ id }) => id))
  return selected.every((id) => ids.has(id)) ? selected : selected.filter((id) => ids.has(id))
}
