import { PANEL_IDS, WORKSPACE_PANELS, type PanelId } from '../../lib/panels.ts'
import type { Step } from './steps.ts'

/** Panels that can stay open beside a file preview. */
const COMPATIBLE_PANELS: readonly PanelId[] = [
  'file_preview',
  'calendar',
  'email_inbox',
  ...WORKSPACE_PANELS,
]
const CONFLICTING_PANELS = PANEL_IDS.filter((id) => !COMPATIBLE_PANELS.includes(id))

/**
 * Shows either a file preview or code from an answer, never both. Also closes the file preview when
 * a panel opens that can't stay open beside it.
 */
export const keepOnePreview: Step = ({ panels, chat }) => {
  const isOpen = (id: PanelId) => panels.getState()[id]?.isOpen === true
  let wasOpen = false
  return [
    panels.subscribe(() => {
      const isNew = isOpen('file_preview') && !wasOpen
      wasOpen = isOpen('file_preview')
      if (isNew) chat.closeSplitView()
      else if (wasOpen && CONFLICTING_PANELS.some(isOpen)) panels.close('file_preview')
    }),
    chat.subscribe(() => {
      if (chat.getState().splitView && isOpen('file_preview')) panels.close('file_preview')
    }),
  ]
}
