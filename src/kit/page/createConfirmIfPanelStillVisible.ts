import { confirmAction } from './browserDialogs.ts'
import { isInCoveredOrClosingPanel } from './panelStack.ts'

/**
 * For a question that depends on a response from the service:
 *
 *     const confirmLater = createConfirmIfPanelStillVisible()
 *     const count = await countOldBills()
 *     if (!confirmLater(`Delete ${count} bills?`)) return
 *
 * If the user has closed the panel in the meantime, the question isn't shown and the answer is no.
 */
export function createConfirmIfPanelStillVisible(): (text: string) => boolean {
  const panel = document.activeElement?.closest('[data-qv-at-side]')
  const isPanelVisible = () => !panel || (panel.isConnected && !isInCoveredOrClosingPanel(panel))
  return (text) => isPanelVisible() && confirmAction(text)
}
