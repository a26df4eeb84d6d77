import { useStore } from '../../kit/data/index.ts'
import type { WidthKey } from '../../kit/panels/index.ts'
import type { LayoutState } from '../state/layout.ts'
import { useApp } from '../state/useApp.ts'
import { getPanelLayout } from './panelWidths.ts'

interface PanelWidths {
  width(key: WidthKey): number
  /** Width that the panel takes away from the conversation. */
  offset(key: WidthKey): number
  resizing: WidthKey | null
  expanded: WidthKey | null
}

/**
 * Selects a value from the widths of the panels, and re-renders only when this value changes:
 * `usePanelWidths((widths) => widths.width('files'))`.
 */
export function usePanelWidths<Picked>(pick: (widths: PanelWidths) => Picked): Picked {
  return useStore(useApp().layout, (state) => pick(getPanelWidthsAndOffsets(state)))
}

const getPanelWidthsAndOffsets = (state: LayoutState): PanelWidths => ({
  width: (key) => getPanelLayout(key, state).width,
  offset: (key) => getPanelLayout(key, state).offset,
  resizing: state.resizing,
  expanded: state.expanded,
})
