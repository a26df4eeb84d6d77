import type { WidthKey } from '../../kit/panels/index.ts'
import { PANEL_IDS } from '../../lib/panels.ts'
import type { PanelStates } from '../state/panels.ts'

/**
 * Returns which panel's width the conversation has to make room for: that of code from an answer,
 * or else of the panel that is open or about to open.
 */
export function getFrontPanelKey(panels: PanelStates, isCodeOpen: boolean): WidthKey | null {
  if (isCodeOpen) return 'code'
  const frontPanelId =
    PANEL_IDS.find((id) => panels[id]?.isOpen) ?? PANEL_IDS.find((id) => panels[id]?.isOpening)
  return frontPanelId ? (panels[frontPanelId]?.widthKey ?? null) : null
}
