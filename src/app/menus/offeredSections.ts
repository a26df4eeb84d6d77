import type { PanelId } from '../../lib/panels.ts'
import type { AccountState } from '../state/account.ts'
import type { Dialog } from '../state/dialogs.ts'
import { TOOL_SECTIONS, type ToolEntry, type ToolSection } from './toolSections.tsx'

/** Which of the panels and dialogs this app has. */
export interface Offers {
  panel(id: PanelId): boolean
  dialog(name: Dialog['name']): boolean
}

/** What this user finds in the tools menu, as far as the app has it. */
export function offeredSections(
  account: AccountState,
  offers: Offers,
  runningTasks = 0,
): ToolSection[] {
  const exists = ({ opens }: ToolEntry) =>
    'panel' in opens ? offers.panel(opens.panel) : offers.dialog(opens.name)
  const isFor = (item: ToolEntry | ToolSection) => item.isFor?.(account) ?? true

  return TOOL_SECTIONS.filter(isFor).flatMap((section) => {
    const existing = section.entries.filter(exists)
    const entries = existing.filter(isFor)
    const hasOther =
      (section.staysEmpty && existing.length > 0) ||
      (section.id === 'right-automation' && runningTasks > 0)
    return entries.length > 0 || hasOther ? [{ ...section, entries }] : []
  })
}
