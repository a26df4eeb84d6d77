/*
 * Picks the catalog entries to offer as examples for one integration. An entry has to fit the
 * service, the role and the intents that are supported now, and its text must not have been
 * offered already. The result keeps the catalog's order.
 */
import { PROMPT_CATALOG } from './catalog.ts'
import { isPromptAllowedForRole, type PromptCatalogEntry } from './entry.ts'

/**
 * Returns example prompts for a connected service. `availableIntents` lists what the service can do
 * at the moment. It's undefined while that is unknown.
 */
export function integrationPrompts(
  integrationKey: string,
  role: string,
  availableIntents?: readonly string[],
): PromptCatalogEntry[] {
  const seen = new Set<string>()
  return PROMPT_CATALOG.filter((entry) => {
    const text = entry.prompt.trim().toLowerCase()
    const isOffered =
      isPromptForIntegration(entry, integrationKey) &&
      isPromptAllowedForRole(entry, role) &&
      isPromptAvailable(entry, availableIntents) &&
      !seen.has(text)
    // Only offered texts are recorded, so an entry refused for its role or intents doesn't block a
    // later one with the same text.
    if (isOffered) seen.add(text)
    return isOffered
  })
}

function isPromptForIntegration(entry: PromptCatalogEntry, key: string): boolean {
  const { integrationKeys, requiresAllIntegrations, requiresAnyIntegration } = entry
  // If integrationKeys is present, it decides alone. Otherwise an entry that needs several
  // integrations at once is left out, because one connected service doesn't prove that it can run.
  if (integrationKeys) return integrationKeys.includes(key)
  return !requiresAllIntegrations && (requiresAnyIntegration?.includes(key) ?? false)
}

function isPromptAvailable(
  { runtimeIntents }: PromptCatalogEntry,
  supportedIntents?: readonly string[],
): boolean {
  // Undefined on either side means no restriction. An empty supportedIntents array is different:
  // it rejects entries that have runtimeIntents.
  if (!supportedIntents || !runtimeIntents) return true
  return runtimeIntents.some((intent) => supportedIntents.includes(intent))
}
