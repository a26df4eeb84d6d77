import type { AccountState } from '../state/account.ts'
import { canUsePanel } from '../state/tools.ts'
import { TOOL_SECTIONS, type ToolEntry, type ToolSection } from './toolSections.tsx'

/** Returns the sections and entries of the tools menu that this user can see. */
export function getVisibleToolSections(
  account: AccountState,
  /** Number of background tasks, including finished ones whose results can still be opened. */
  backgroundTaskCount = 0,
): ToolSection[] {
  const isEntryVisible = ({ destination, isVisibleTo }: ToolEntry) =>
    (!('panel' in destination) || canUsePanel(account, destination.panel)) &&
    (isVisibleTo?.(account) ?? true)

  return TOOL_SECTIONS.filter(({ isVisibleTo }) => isVisibleTo?.(account) ?? true).flatMap(
    (section) => {
      const entries = section.entries.filter(isEntryVisible)
      const showsWhenEmpty =
        section.showsWhenEmpty || (section.hasBackgroundWork && backgroundTaskCount > 0)
      return entries.length > 0 || showsWhenEmpty ? [{ ...section, entries }] : []
    },
  )
}
