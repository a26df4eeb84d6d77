import type { AccountState } from '../state/account.ts'
import { hasTool } from '../state/tools.ts'
import { TOOL_SECTIONS, type ToolEntry, type ToolSection } from './toolSections.tsx'

/** Returns the sections and entries of the tools menu that this user can see. */
export function getVisibleSections(
  account: AccountState,
  /** Number of background tasks, including finished ones whose results can still be opened. */
  tasks = 0,
): ToolSection[] {
  const isVisible = ({ destination, isVisibleTo }: ToolEntry) =>
    (!('panel' in destination) || hasTool(account, destination.panel)) &&
    (isVisibleTo?.(account) ?? true)

  return TOOL_SECTIONS.filter(({ isVisibleTo }) => isVisibleTo?.(account) ?? true).flatMap(
    (section) => {
      const entries = section.entries.filter(isVisible)
      const showsWhenEmpty = section.showsWhenEmpty || (section.hasBackgroundWork && tasks > 0)
      return entries.length > 0 || showsWhenEmpty ? [{ ...section, entries }] : []
    },
  )
}
