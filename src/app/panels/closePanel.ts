import { confirmAction } from '../../kit/ui/index.ts'
import type { PanelId } from '../../lib/panels.ts'
import type { App } from '../state/app.ts'
import type { Panels } from '../state/panels.ts'

/** To the assistant, moving about in these is going elsewhere. */
const AWAY_FROM_CHAT: readonly PanelId[] = ['users', 'user_edit']

/** Asks the user, once, when the panel holds typed text that would be lost. */
export function mayClose(panels: Panels, id: PanelId): boolean {
  const typed = panels.typed(id)
  if (!typed?.areHeld()) return true
  const { leaveQuestion = 'Discard unsaved changes?' } = panels.definition(id) ?? {}
  return confirmAction(typed.question() ?? leaveQuestion)
}

/** Closes one panel; false when the user wants to keep it. */
export function closePanel({ panels, layout }: App, id: PanelId): boolean {
  if (!mayClose(panels, id)) return false
  if (AWAY_FROM_CHAT.includes(id)) panels.navigate()
  panels.close(id)
  layout.restore(id)
  return true
}
