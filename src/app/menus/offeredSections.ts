import type { AccountState } from '../state/account.ts'
import { hasTool } from '../state/tools.ts'
import { TOOL_SECTIONS, type ToolEntry, type ToolSection } from './toolSections.tsx'

/** What this user finds in the tools menu. */
export function offeredSections(
  account: AccountState,
  /** Tasks in the background, whose results are found here also once they have ended. */
  tasks = 0,
): ToolSection[] {
  const isListed = ({ opens, isFor }: ToolEntry) =>
    (!('panel' in opens) || hasTool(account, opens.panel)) && (isFor?.(account) ?? true)

  return TOOL_SECTIONS.filter(({ isFor }) => isFor?.(account) ?? true).flatMap((section) => {
    const entries = section.entries.filter(isListed)
    const staysEmpty = section.staysEmpty || (section.hasBackgroundWork && tasks > 0)
    return entries.length > 0 || staysEmpty ? [{ ...section, entries }] : []
  })
}
