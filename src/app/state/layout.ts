import type { PointerEvent } from 'react'
import { createStore } from 'zustand/vanilla'
import type { WidthKey } from '../../kit/panels/index.ts'
import { startResizeDrag } from '../../lib/startResizeDrag.ts'
import { isObjectWithFields } from '../../lib/read.ts'
import type { KeyValueStorage } from '../../lib/storage.ts'
import {
  clampPanelWidth,
  getPanelLayout,
  parsePanelWidths,
  type Screen,
  type WidthState,
} from '../layout/panelWidths.ts'

/**
 * Window width, in CSS pixels, below which a side panel leaves too little room for the
 * conversation.
 */
const NARROW = 1024
const WIDTHS_KEY = 'qv_panel_widths_153CO'

export interface LayoutState extends WidthState {
  /** The panel whose edge is being dragged. */
  resizing: WidthKey | null
}

export type Layout = ReturnType<typeof createLayoutStore>

export function createLayoutStore(
  getScreen: () => Screen,
  storage: KeyValueStorage,
  wideViews: ReadonlySet<WidthKey> = new Set(),
) {
  const store = createStore<LayoutState>(() => ({
    screen: getScreen(),
    widths: parsePanelWidths(storage.readJson(WIDTHS_KEY, isObjectWithFields)),
    expanded: null,
    wide: wideViews,
    resizing: null,
  }))

  const resizePanel = (key: WidthKey, width: number) =>
    store.setState(({ widths, screen }) => ({
      widths: { ...widths, [key]: clampPanelWidth(width, screen) },
    }))
  const storePanelWidths = () => storage.writeJson(WIDTHS_KEY, store.getState().widths)

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    updateScreen: () => store.setState({ screen: getScreen() }),
    isNarrow: () => store.getState().screen.width < NARROW,
    toggleExpanded: (key: WidthKey) =>
      store.setState(({ expanded }) => ({ expanded: expanded === key ? null : key })),
    /** Ends the full-width display of a panel. Defaults to the panel that is expanded. */
    collapse(key: WidthKey | null = store.getState().expanded) {
      if (key === store.getState().expanded) store.setState({ expanded: null })
    },

    /** Changes the width of a panel by `change` pixels, for resizing by keyboard. */
    resizeBy(key: WidthKey, change: number) {
      resizePanel(key, getPanelLayout(key, store.getState()).width + change)
      storePanelWidths()
    },

    /** Returns the `pointerdown` handler for the edge of a panel. */
    startResize: (key: WidthKey) => (event: PointerEvent<HTMLElement>) => {
      const isDragged = startResizeDrag(
        event,
        (x) => resizePanel(key, store.getState().screen.width - Math.round(x)),
        () => {
          store.setState({ resizing: null })
          storePanelWidths()
        },
      )
      if (isDragged) store.setState({ expanded: null, resizing: key })
    },
  }
}
