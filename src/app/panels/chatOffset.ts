import type { WidthKey } from '../../kit/panels/index.ts'
import { PANEL_IDS } from '../../lib/panels.ts'
import type { PanelStates } from '../state/panels.ts'

/** The width of the panel that the conversation makes room for. */
export function frontPanel(panels: PanelStates): WidthKey | null {
  const front = PANEL_IDS.find((id) => panels[id]?.isOpen)
  return front ? (panels[front]?.widthKey ?? null) : null
}
