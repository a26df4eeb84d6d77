import type { WidthKey } from '../../kit/panels/index.ts'
import { PANEL_IDS } from '../../lib/panels.ts'
import type { PanelStates } from '../state/panelState.ts'

/**
 * Returns the key under which the width of the front panel is stored, so that the conversation can
 * make room for it. The front panel is the one with an answer's code if it is open, or else the
 * panel that is open or about to open.
 */
export function getFrontPanelWidthKey(panels: PanelStates, isCodeOpen: boolean): WidthKey | null {
  if (isCodeOpen) return 'code'
  const frontPanelId =
    PANEL_IDS.find((id) => panels[id]?.isOpen) ?? PANEL_IDS.find((id) => panels[id]?.isOpening)
  return frontPanelId ? (panels[frontPanelId]?.widthKey ?? null) : null
}
