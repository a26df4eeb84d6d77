import { getFrontPanelWidthKey } from '../panels/getFrontPanelWidthKey.ts'
import type { App } from '../state/app.ts'
import { getPanelLayout } from './panelWidths.ts'
import { NARROW_FOR_WORKBENCH } from './sideLayout.ts'

/** Returns whether a tool fits beside the conversation without covering it. */
export function hasRoomForToolBesideChat({ panels, chat, layout }: App): boolean {
  const frontPanelKey = getFrontPanelWidthKey(panels.getState(), chat.getState().splitView !== null)
  const panelWidth = frontPanelKey ? getPanelLayout(frontPanelKey, layout.getState()).offset : 0
  const column = layout.getState().screen.width - panelWidth
  return !layout.isNarrow() && column >= NARROW_FOR_WORKBENCH
}
