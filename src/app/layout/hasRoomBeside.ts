import { frontPanel } from '../panels/frontPanel.ts'
import type { App } from '../state/app.ts'
import { panelLayout } from './panelWidths.ts'
import { NARROW_FOR_WORKBENCH } from './sideLayout.ts'

/** Returns whether a tool fits beside the conversation without covering it. */
export function hasRoomBeside({ panels, chat, layout }: App): boolean {
  const front = frontPanel(panels.getState(), chat.getState().splitView !== null)
  const taken = front ? panelLayout(front, layout.getState()).offset : 0
  const column = layout.getState().screen.width - taken
  return !layout.isNarrow() && column >= NARROW_FOR_WORKBENCH
}
