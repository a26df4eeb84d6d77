import { list, object, text, textId, type Read } from '../../../lib/read.ts'
import { goalsRequest } from '../goals.ts'
import { formatKeyAsWords } from '../format.ts'

/**
 * One of the ways in which the assistant can use a tool for a goal, such as finding replies in
 * emails.
 */
const readGoalToolUsage = object({
  group: (group: unknown) => text(group) || 'Other References',
  /** Key of the tool. */
  family: textId,
  family_label: text,
  purpose: text,
  /** Key of this way to use the tool, such as "email.find_replies". */
  intent: textId,
  label: text,
  description: text,
})
export type GoalToolUsage = Read<typeof readGoalToolUsage>

export async function loadToolUsagesForGoals(signal: AbortSignal) {
  const { sources } = await goalsRequest('/sources', {
    signal,
    read: object({ sources: list(readGoalToolUsage) }),
  })
  return sources
}

/** Returns the tools as grouped options for a select menu. */
export function getToolOptionGroups(toolUsages: readonly GoalToolUsage[]) {
  const groups = new Map<string, Map<string, string>>()
  for (const { group, family, family_label } of toolUsages) {
    const tools = groups.get(group) ?? new Map<string, string>()
    tools.set(family, family_label || family)
    groups.set(group, tools)
  }
  return [...groups].map(([label, tools]) => ({
    label,
    options: [...tools]
      .map(([value, name]) => ({ value, label: name }))
      .toSorted((a, b) => a.label.localeCompare(b.label)),
  }))
}

/**
 * Returns the label for a way to use a tool. If the service provides none, it's derived from the
 * intent: "email.find_replies" becomes "find replies".
 */
export const getToolUsageLabel = ({ label, intent }: GoalToolUsage): string =>
  label || formatKeyAsWords(intent.split('.').slice(1).join(' '))
