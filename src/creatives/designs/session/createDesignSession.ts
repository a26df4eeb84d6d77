import { createStore } from 'zustand/vanilla'
import {
  recordChange,
  redo,
  startHistory,
  undo,
  type UndoHistory,
} from '../../../kit/data/history.ts'
import { createLatest } from '../../../lib/latest.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { prunePrototypeLinks } from '../../document/links.ts'
import { pageAt } from '../../document/pages.ts'
import type {
  CreativeDesign,
  CreativeDocument,
  DesignElement,
  DesignRevision,
  PageGuide,
} from '../../document/records.ts'
import type { DrawnPath } from '../../geometry/paths.ts'
import type { SectionName } from '../defineSection.ts'
import type { ExportFormat } from '../download/formats.ts'
import type { ArtworkTarget } from './artwork.ts'

/** The design as the service has it. A draft that was found again may know only its number. */
export type SavedDesign = Pick<CreativeDesign, 'id' | 'revision'> & Partial<CreativeDesign>

/** A save. The same content again is the same request, until it has been answered. */
export interface SentDesign {
  document: CreativeDocument
  request: string
}

export type CanvasTool = 'select' | 'hand' | 'pen' | 'freehand' | 'line' | 'zoom' | 'points'

/** The controls beside the canvas. */
export type ControlPane = 'Object' | 'Arrange' | 'Canvas' | 'Layers'

/** A percentage, or as large as there is room. */
export type Zoom = 'fit' | number

/** What the pointer is doing on the canvas. Either ends it: with what is seen, or as if it had not been. */
export interface Gesture {
  end: () => void
  cancel: () => void
}

/** Objects as a running gesture draws them, by id. The document changes only when it ends. */
type Live = ReadonlyMap<string, DesignElement>

/** A file that the service has exported from a saved design. */
export interface ExportedFile {
  id: number
  format: string
  title: string
  /** The size of the exported page. */
  width: number
  height: number
  /** The id of the exported design. */
  design: number
  revision: number
}

interface Output {
  /** The download options are open. */
  isOpen: boolean
  /** Says why they were opened, if that needs explaining. */
  hint: string
  format: ExportFormat
  last: ExportedFile | null
  /** The file that is on screen for a check before it is printed. */
  reviewed: ExportedFile | null
}

/** What is ticked beside the canvas. */
interface CanvasOptions {
  /** Shows lines at one and two thirds of the page. */
  thirds: boolean
  /** Each press adds to the selection or removes from it, as with Shift held. */
  selectsMany: boolean
  /** Moved objects snap to the edges and the middle of the page and of other objects. */
  snapsToObjects: boolean
  /** The pen and the freehand tool draw closed shapes, not lines. */
  closesPaths: boolean
}

/** What the current tool works on, before it becomes part of the page. */
interface Sketch {
  /** The line that is being drawn, in coordinates of the page. */
  drawn: DrawnPath | null
  /** The index of the selected point of the selected path. */
  pathPoint: number | null
  /** The guide that is being dragged. A new one isn't on the page yet. */
  guide: PageGuide | null
}

export interface OpenDesign extends Sketch, CanvasOptions {
  /** The design as it is being edited; null while the list of designs is shown. */
  document: CreativeDocument | null
  /** Null for a design that isn't saved yet. */
  saved: SavedDesign | null
  /** The page on screen: 0 is the document itself, 1 the first of its `pages`. */
  page: number
  section: SectionName
  /** The last save that got no answer: it may or may not have been stored. */
  unanswered: SentDesign | null
  /** The document differs from the saved one. */
  dirty: boolean
  /** What can be undone and redone. */
  steps: UndoHistory<CreativeDocument> | null
  /** An earlier version that is on screen; the document is read-only meanwhile. */
  viewedVersion: DesignRevision | null
  /** Nothing can be edited: an earlier version is on screen, or another design is being loaded. */
  readOnly: boolean

  /** The ids of the selected objects. The controls show the last one. */
  selected: readonly string[]
  pane: ControlPane
  tool: CanvasTool
  zoom: Zoom
  /** The scale at which the whole page fits on the screen. */
  fitScale: number
  /** How far the page was panned. Setting 0 and 0 anew also scrolls back to its corner. */
  pan: { x: number; y: number }
  gesture: Gesture | null
  live: Live
  output: Output
  /** A hosted font couldn't be loaded, so a fallback is shown. */
  lacksFont: boolean
  /** A picture is being chosen for the page, or for one of its objects. */
  picking: { target: ArtworkTarget | null } | null
  /** Counts how often the search was asked for since it was opened; 0 while it is closed. */
  searchPresses: number
  /** The search text. */
  query: string
  /** The distance that aligned objects keep from the edge of the page. */
  edgeGap: number
}

export type DesignSession = ReturnType<typeof createDesignSession>

/** The state of the open design. The actions on it are plain functions in other files. */
export function createDesignSession(onLinksRemoved: () => void = () => {}) {
  const store = createStore<OpenDesign>(() => NOTHING)
  const set = (facts: Partial<OpenDesign>) => {
    const now = { ...store.getState(), ...facts }
    const document = now.steps?.value ?? null
    const page = document?.pages?.[now.page - 1] ? now.page : 0
    const selected = document ? stillThere(now.selected, document, page) : []
    const pane = selected === store.getState().selected ? now.pane : paneFor(now.pane, selected)
    const dirty = isDirty(document, now.saved)
    store.setState({ ...now, document, page, selected, pane, dirty })
  }
  const go = (to: typeof undo) => {
    session.endGesture()
    const { steps, readOnly } = store.getState()
    if (steps && !readOnly) set({ steps: to(steps) })
  }

  const session = {
    getState: store.getState,
    subscribe: store.subscribe,
    /** Whatever loads or saves takes a ticket: the answer counts only while that is the newest. */
    latest: createLatest(),

    /**
     * Opens a design in the place of the one before. Without `saved` it is a new one. A newer state of
     * the same design is looked at as before.
     */
    open({
      saved = null,
      document = saved?.document ?? null,
      section = 'Design',
      page = 0,
    }: Opening) {
      session.cancelGesture()
      const before = store.getState()
      const goesOn = saved !== null && saved.id === before.saved?.id && page === before.page
      const { fitScale, selected, pane, tool, zoom, pan, output, drawn, pathPoint } = before
      const { thirds, selectsMany, snapsToObjects, closesPaths, query, edgeGap } = before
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
      const steps = document && startHistory(document)
      set({ ...NOTHING, ...(goesOn && view), ...settings, steps, saved, section, page })
    },
    /** Leads back to the list of designs. */
    close() {
      session.cancelGesture()
      set(NOTHING)
    },
    /** What was saved, and what is above it now. The steps before stay. */
    finishSave(saved: SavedDesign, document: CreativeDocument) {
      const { steps } = store.getState()
      if (steps) set({ saved, steps: { ...steps, value: document } })
    },
    setUnanswered: (unanswered: SentDesign | null) => store.setState({ unanswered }),
    /**
     * Replaces what is known of the saved one, not what is edited. Its clickable mockup comes along: that
     * is made elsewhere, and a save would put the old one back.
     */
    updateSaved(saved: SavedDesign) {
      const { steps } = store.getState()
      const update = (document: CreativeDocument) => withMockupOf(document, saved.document)
      set({
        saved,
        steps: steps && {
          ...steps,
          value: update(steps.value),
          past: steps.past.map(update),
          future: steps.future.map(update),
        },
      })
    },
    /** A new version of the mockup that the open design holds. What else was changed comes as news. */
    updateMockup(design: SavedDesign) {
      const { saved } = store.getState()
      if (saved?.id !== design.id || !saved.document) return
      const known = withMockupOf(saved.document, design.document)
      if (sameJsonContent(known, design.document)) session.updateSaved(design)
    },

    /**
     * One step that can be undone. With a name, such as "text 12", a change that follows at once under
     * the same name belongs to the same step.
     */
    change(document: CreativeDocument, name?: string) {
      const { steps, readOnly } = store.getState()
      if (!steps || readOnly) return
      const pruned = prunePrototypeLinks(steps.value, document)
      if (sameJsonContent(pruned, steps.value)) return
      set({ steps: recordChange(steps, pruned, name) })
      if (pruned !== document) onLinksRemoved()
    },
    undo: () => go(undo),
    redo: () => go(redo),

    showPage(page: number) {
      session.endGesture()
      if (page !== store.getState().page) set({ page, selected: [], ...WHOLE })
    },
    showSection(section: SectionName) {
      session.endGesture()
      set({ section })
    },
    /** The last one is what the controls are about. */
    select: (selected: readonly string[]) => set({ selected }),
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
    /** The canvas has been measured. */
    setFitScale: (fitScale: number) => store.setState({ fitScale: Math.max(0.01, fitScale) }),

    /** What the pointer begins. An earlier gesture ends first, and so does this one before anything else begins. */
    beginGesture(gesture: Gesture) {
      session.endGesture()
      store.setState({ gesture })
    },
    /** Shows these objects in the place of the document's until the gesture has ended. */
    showLive: (objects: readonly DesignElement[]) =>
      store.setState({ live: new Map(objects.map((object) => [object.id, object])) }),
    /** Ends the gesture with what is seen: `end` changes the document. */
    endGesture: () => finish('end'),
    cancelGesture: () => finish('cancel'),

    setPicking: (picking: OpenDesign['picking']) => store.setState({ picking }),
    setLacksFont: (lacksFont: boolean) => store.setState({ lacksFont }),
    openSearch() {
      const { searchPresses, viewedVersion } = store.getState()
      if (viewedVersion) return
      session.showSection('Design')
      store.setState({ searchPresses: searchPresses + 1 })
    },
    setQuery: (query: string) => store.setState({ query }),
    closeSearch: () => store.setState({ searchPresses: 0 }),
    setEdgeGap: (edgeGap: number) => store.setState({ edgeGap }),
    changeOutput: (part: Partial<Output>) =>
      store.setState(({ output }) => ({ output: { ...output, ...part } })),
    /** Looks at an earlier version, or no longer. */
    showVersion: (viewedVersion: DesignRevision | null) =>
      set({
        viewedVersion,
        readOnly: viewedVersion !== null,
        section: 'Design',
        page: 0,
        selected: [],
      }),
    /** Another document is on its way: what would be changed now would be lost. */
    setReadOnly(isOn: boolean) {
      if (isOn) session.endGesture()
      set({ readOnly: isOn || store.getState().viewedVersion !== null })
    },
  }

  function finish(how: keyof Gesture) {
    const { gesture } = store.getState()
    if (!gesture) return
    store.setState({ gesture: null })
    gesture[how]()
    store.setState({ live: NONE })
  }
  return session
}

/** How many pixels of the screen one of the page has. */
export const scaleOf = ({ zoom, fitScale }: Pick<OpenDesign, 'zoom' | 'fitScale'>): number =>
  zoom === 'fit' ? fitScale : zoom / 100

interface Opening {
  saved?: SavedDesign | null
  /** As it is edited, where that isn't what is saved. */
  document?: CreativeDocument | null
  section?: SectionName | undefined
  page?: number
}

const NONE: Live = new Map()

const NO_SKETCH: Sketch = { drawn: null, pathPoint: null, guide: null }

const WHOLE = { tool: 'select', pan: { x: 0, y: 0 }, ...NO_SKETCH } as const

const NOTHING: OpenDesign = {
  document: null,
  saved: null,
  unanswered: null,
  page: 0,
  section: 'Design',
  dirty: false,
  steps: null,
  viewedVersion: null,
  readOnly: false,
  selected: [],
  pane: 'Canvas',
  zoom: 'fit',
  fitScale: 1,
  gesture: null,
  live: NONE,
  output: { isOpen: false, hint: '', format: 'pdf', last: null, reviewed: null },
  thirds: false,
  selectsMany: false,
  snapsToObjects: true,
  closesPaths: true,
  lacksFont: false,
  picking: null,
  searchPresses: 0,
  query: '',
  edgeGap: 24,
  ...WHOLE,
}

function withMockupOf(document: CreativeDocument, saved: CreativeDocument | undefined) {
  if (!saved || sameJsonContent(document.interactive, saved.interactive)) return document
  const { interactive: _, ...rest } = document
  return { ...rest, ...(saved.interactive && { interactive: saved.interactive }) }
}

const isDirty = (document: CreativeDocument | null, saved: SavedDesign | null): boolean =>
  document !== null && !(saved?.document && sameJsonContent(document, saved.document))

/** The controls go along with what is selected. */
function paneFor(pane: ControlPane, selected: readonly string[]): ControlPane {
  if (selected.length > 0) return pane === 'Canvas' ? 'Object' : pane
  return pane === 'Layers' ? pane : 'Canvas'
}

function stillThere(selected: readonly string[], document: CreativeDocument, page: number) {
  if (selected.length === 0) return selected
  const ids = new Set(pageAt(document, page).elements.map(({ id }) => id))
  return selected.every((id) => ids.has(id)) ? selected : selected.filter((id) => ids.has(id))
}
