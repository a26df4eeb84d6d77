import type { UndoHistory } from '../../../kit/data/history.ts'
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
export interface SaveRequest {
  document: CreativeDocument
  requestId: string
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
export type LiveObjects = ReadonlyMap<string, DesignElement>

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

/** Options for a change to the open design. */
export interface ChangeOptions {
  /**
   * A name for what is changed, such as "title". Quick successive changes with the same name are
   * undone in one step.
   */
  undoStep?: string | undefined
}

export interface DownloadDialogState {
  /** Whether the dialog with the download options is open. */
  isOpen: boolean
  /**
   * Text next to the save button of the download dialog, if the design has to be saved first. If
   * it's empty, a default text is displayed.
   */
  hint: string
  format: ExportFormat
  /** The last file that was exported. The design may have changed since. */
  lastFile: ExportedFile | null
  /** The exported file that the user is checking before printing it. */
  reviewedFile: ExportedFile | null
}

/** Options for the canvas, which the user sets with checkboxes beside it. */
export interface CanvasOptions {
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
export interface ToolState {
  /** The line that is being drawn, in coordinates of the page. */
  drawn: DrawnPath | null
  /** Index of the selected point in the path that is being edited. */
  selectedPointIndex: number | null
  /** The guide that is being dragged. A new guide isn't on the page yet. */
  guide: PageGuide | null
}

export interface OpenDesign extends ToolState, CanvasOptions {
  /**
   * The design including unsaved changes. It is always the current value of `undoHistory`. Null
   * while the list of designs is displayed.
   */
  document: CreativeDocument | null
  /** The design as it was last saved. Null if it was never saved. */
  saved: SavedDesign | null
  /** Index of the current page: 0 is the document itself, 1 the first of its `pages`. */
  page: number
  section: SectionName
  /**
   * The last save request without a response. The service may or may not have stored the design.
   */
  unansweredSave: SaveRequest | null
  /** Whether the document has unsaved changes. */
  dirty: boolean
  /** The history for undo and redo. */
  undoHistory: UndoHistory<CreativeDocument> | null
  /**
   * An earlier version of the design that is displayed. The design is read-only in the meantime.
   */
  viewedVersion: DesignRevision | null
  /** Whether editing is disabled while another document is loading, which will replace this one. */
  isLocked: boolean
  /** Whether editing is disabled, because of `isLocked` or `viewedVersion`. */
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
  output: DownloadDialogState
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
