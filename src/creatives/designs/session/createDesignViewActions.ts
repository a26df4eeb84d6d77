import type { StoreApi } from 'zustand/vanilla'
import type {
  CanvasOptions,
  ControlPane,
  OpenDesign,
  DownloadDialogState,
  ToolState,
  Zoom,
} from './designState.ts'

/**
 * Actions that only change how the design is displayed and which controls are open. They don't
 * change the document, and don't end a gesture on the canvas.
 */
export const createDesignViewActions = (store: StoreApi<OpenDesign>) => ({
  zoomTo: (zoom: Zoom) => store.setState({ zoom, ...(zoom === 'fit' && { pan: { x: 0, y: 0 } }) }),
  panTo: (pan: OpenDesign['pan']) => store.setState({ pan }),
  /**
   * Sets the scale at which the whole page fits on the canvas. Called when the canvas has been
   * measured.
   */
  setFitScale: (fitScale: number) => store.setState({ fitScale: Math.max(0.01, fitScale) }),
  setOptions: (options: Partial<CanvasOptions>) => store.setState(options),
  changeToolState: (toolState: Partial<ToolState>) => store.setState(toolState),
  setFontMissing: (isFontMissing: boolean) => store.setState({ isFontMissing }),

  showPane: (pane: ControlPane) => store.setState({ pane }),
  setEdgeGap: (edgeGap: number) => store.setState({ edgeGap }),
  setArtworkPicker: (artworkPicker: OpenDesign['artworkPicker']) =>
    store.setState({ artworkPicker }),
  changeOutput: (part: Partial<DownloadDialogState>) =>
    store.setState(({ output }) => ({ output: { ...output, ...part } })),
  setSearchQuery: (query: string) => store.setState({ query }),
  /** The search is open while this count isn't 0. */
  closeSearch: () => store.setState({ searchRequestCount: 0 }),
})
