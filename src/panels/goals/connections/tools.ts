import { recordsOf, textOf } from '../../../lib/read.ts'
import { goalsRequest } from '../goals.ts'
import { inWords } from '../records.ts'

/** One way in which a tool can help with a goal. */
export interface GoalToolUse {
  group: string
  family: string
  family_label: string
  purpose: string
  intent: string
  label: string
  description: string
}

export async function loadToolUses(signal: AbortSignal): Promise<GoalToolUse[]> {
  const { sources } = await goalsRequest('/sources', { signal })
  return recordsOf(sources).map((source) => ({
    group: textOf(source['group']) || 'Other References',
    family: textOf(source['family']),
    family_label: textOf(source['family_label']),
    purpose: textOf(source['purpose']),
    intent: textOf(source['intent']),
    label: textOf(source['label']),
    description: textOf(source['description']),
  }))
}

/** The tools in their groups, for a select. */
export function toolGroups(uses: readonly GoalToolUse[]) {
  const groups = new Map<string, Map<string, string>>()
  for (const { group, family, family_label } of uses) {
    const tools = groups.get(group) ?? new Map<string, string>()
    groups.set(group, tools.set(family, family_label || family))
  }
  return [...groups].map(([label, tools]) => ({
    label,
    options: [...tools]
      .map(([value, name]) => ({ value, label: name }))
      .toSorted((a, b) => a.label.localeCompare(b.label)),
  }))
}

/** "email.find_replies" is "find replies", where a use has no name. */
export const useLabel = ({ label, intent }: GoalToolUse): string =>
  label || inWords(intent.split('.').slice(1).join(' '))
