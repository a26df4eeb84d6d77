import type { WidthKey } from '../../kit/panels/index.ts'
import { PANEL_IDS } from '../../lib/panels.ts'
import type { PanelStates } from '../state/panels.ts'

/**
 * Returns whose width the conversation makes room for: code from an answer, or else the panel that
 * is open or about to open.
 */
export function frontPanel(panels: PanelStates, isCodeOpen: boolean): WidthKey | null {
  if (isCodeOpen) return 'code'
  const front =
    PANEL_IDS.find((id) => panels[id]?.isOpen) ?? PANEL_IDS.find((id) => panels[id]?.isComing)
  return front ? (panels[front]?.widthKey ?? null) : null
}
