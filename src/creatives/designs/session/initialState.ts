import type { LiveObjects, OpenDesign, ToolState } from './designState.ts'

export const NO_OBJECTS: LiveObjects = new Map()

export const RESET_ON_TOOL_CHANGE: ToolState = {
  drawn: null,
  selectedPointIndex: null,
  guide: null,
}

export const RESET_ON_PAGE_CHANGE = {
  ...RESET_ON_TOOL_CHANGE,
  tool: 'select',
  pan: { x: 0, y: 0 },
} as const satisfies Partial<OpenDesign>

/**
 * Reset when another design or page is opened. If the same page is opened again, for example in a
 * newer revision, the user keeps these values.
 */
export const RESET_ON_OPENING_ANOTHER_PAGE = {
  ...RESET_ON_PAGE_CHANGE,
  selected: [],
  pane: 'Canvas',
  zoom: 'fit',
  output: { isOpen: false, hint: '', format: 'pdf', lastFile: null, reviewedFile: null },
} as const satisfies Partial<OpenDesign>

export const RESET_ON_EVERY_OPENING = {
  document: null,
  saved: null,
  unansweredSave: null,
  page: 0,
  section: 'Design',
  dirty: false,
  undoHistory: null,
  viewedVersion: null,
  isLocked: false,
  readOnly: false,
  gesture: null,
  liveObjects: NO_OBJECTS,
  isFontMissing: false,
  artworkPicker: null,
  searchRequestCount: 0,
} as const satisfies Partial<OpenDesign>

/** The state while no design is open. */
export const INITIAL_STATE: OpenDesign = {
  ...RESET_ON_EVERY_OPENING,
  ...RESET_ON_OPENING_ANOTHER_PAGE,
  fitScale: 1,
  thirds: false,
  selectsMany: false,
  snapsToObjects: true,
  closesPaths: true,
  query: '',
  edgeGap: 24,
}
