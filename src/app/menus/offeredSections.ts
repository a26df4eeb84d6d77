import type { AccountState } from '../state/account.ts'
import { hasTool } from '../state/tools.ts'
import { TOOL_SECTIONS, type ToolEntry, type ToolSection } from './toolSections.tsx'

/** Returns the sections and entries of the tools menu that this user can see. */
export function offeredSections(
  account: AccountState,
  /** Number of background tasks, including finished ones whose results can still be opened. */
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
