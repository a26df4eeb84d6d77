import type { Place } from '../panels/places.ts'
import type { AccountState } from '../state/account.ts'
import { TOOL_SECTIONS, type ToolEntry, type ToolSection } from './toolSections.tsx'

/** What this user finds in the tools menu, as far as the app has it. */
export function offeredSections(
  account: AccountState,
  exists: (place: Place) => boolean,
  /** Tasks in the background, whose results are found here also once they have ended. */
  tasks = 0,
): ToolSection[] {
  const isFor = (item: ToolEntry | ToolSection) => item.isFor?.(account) ?? true

  return TOOL_SECTIONS.filter(isFor).flatMap((section) => {
    const existing = section.entries.filter(({ opens }) => exists(opens))
    const entries = existing.filter(isFor)
    const hasOther =
      (section.staysEmpty && existing.length > 0) || (section.hasBackgroundWork && tasks > 0)
    return entries.length > 0 || hasOther ? [{ ...section, entries }] : []
  })
}
