import type { PanelId } from '../../lib/panels.ts'
import type { App } from '../state/app.ts'
import type { Panels } from '../state/panels.ts'
import { keepWaysBack } from './waysBack.ts'

/** To the assistant, moving about in these is going elsewhere. */
const AWAY_FROM_CHAT: readonly PanelId[] = ['users', 'user_edit']

/** Asks the user, once, when the panel holds typed text that would be lost. */
export const confirmClose = (panels: Panels, id: PanelId): boolean =>
  panels.typed(id)?.confirmClose() ?? true

/** Closes one panel; false when the user wants to keep it. */
export function closePanel({ panels, layout }: App, id: PanelId): boolean {
  if (!confirmClose(panels, id)) return false
  if (AWAY_FROM_CHAT.includes(id)) panels.navigate()
  panels.close(id)
  keepWaysBack(panels)
  layout.restore(id)
  return true
}
