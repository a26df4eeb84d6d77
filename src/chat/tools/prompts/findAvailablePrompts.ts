/*
 * Builds the list for the prompt library in two steps: one filter over the catalog checks role,
 * client toggle, integrations and search text, then the remaining entries are sorted into groups
 * in display order. An entry whose group isn't in PROMPT_GROUP_ORDER is dropped in the second
 * step, even if it passed the filter.
 */
import type { SessionData } from '../../../lib/session.ts'
import { createSearchMatcher } from '../../../lib/text.ts'
import { PROMPT_CATALOG } from './catalog.ts'
import { isPromptAllowedForRole, type PromptCatalogEntry } from './entry.ts'
import { PROMPT_GROUP_ORDER } from './groups.ts'

export interface PromptGroup {
  name: string
  entries: readonly PromptCatalogEntry[]
}

/** Returns the prompts that match `query` and that the user can run, by group. */
export function findAvailablePrompts(
  query: string,
  connectedIntegrations: ReadonlySet<string>,
  { role = 'client', clientToolAccess }: SessionData,
): PromptGroup[] {
  const matchesQuery = createSearchMatcher(query)
  const isIntegrationConnected = (key: string) => connectedIntegrations.has(key)
  const visible = PROMPT_CATALOG.filter((entry) => {
    // The toggle matters to clients only, and a session without a role counts as a client.
    const { requiresClientToggle: toggle } = entry
    // An absent integration list counts as met. An empty one differs by kind: `every` accepts it,
    // but `some` rejects it.
    return (
      isPromptAllowedForRole(entry, role) &&
      (role !== 'client' || !toggle || clientToolAccess?.[toggle]) &&
      (entry.requiresAllIntegrations?.every(isIntegrationConnected) ?? true) &&
      (entry.requiresAnyIntegration?.some(isIntegrationConnected) ?? true) &&
      matchesQuery(entry.group, entry.label, entry.prompt, entry.description)
    )
  })
  return PROMPT_GROUP_ORDER.map((name) => ({
    name,
    entries: visible.filter(({ group }) => group === name),
  })).filter(({ entries }) => entries.length > 0)
}
