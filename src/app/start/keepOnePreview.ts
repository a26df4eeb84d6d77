import { PANEL_IDS, WORKSPACE_PANELS, type PanelId } from '../../lib/panels.ts'
import type { Step } from './steps.ts'

/** What may stay open beside a file. */
const NEIGHBOURS: readonly PanelId[] = [
  'file_preview',
  'calendar',
  'email_inbox',
  ...WORKSPACE_PANELS,
]
const RIVALS = PANEL_IDS.filter((id) => !NEIGHBOURS.includes(id))

/** The preview of a file makes room for the panel or the code that is opened after it. */
export const keepOnePreview: Step = ({ panels, chat }) => {
  const isOpen = (id: PanelId) => panels.getState()[id]?.isOpen === true
  let wasOpen = false
  return [
    panels.subscribe(() => {
      const isNew = isOpen('file_preview') && !wasOpen
      wasOpen = isOpen('file_preview')
      if (isNew) chat.closeSplitView()
      else if (wasOpen && RIVALS.some(isOpen)) panels.close('file_preview')
    }),
    chat.subscribe(() => {
      if (chat.getState().splitView && isOpen('file_preview')) panels.close('file_preview')
    }),
  ]
}
