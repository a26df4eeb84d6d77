import type { PromptCatalogEntry } from './entry.ts'
import { getPromptGroup } from './groups.ts'
import { getPromptRules } from './rules.ts'
import company from './texts/company.txt?raw'
import connectedOffices from './texts/connected-offices.txt?raw'
import connectedSales from './texts/connected-sales.txt?raw'
import connectedTeamwork from './texts/connected-teamwork.txt?raw'
import connectedTrades from './texts/connected-trades.txt?raw'
import documents from './texts/documents.txt?raw'
import everyday from './texts/everyday.txt?raw'
import growth from './texts/growth.txt?raw'
import services from './texts/services.txt?raw'
import timeImport from './texts/time-import.txt?raw'

/** Prompts for connected services. The panels of these services display them as examples, too. */
const INTEGRATION_PROMPTS = [
  connectedOffices,
  connectedSales,
  connectedTeamwork,
  connectedTrades,
].flatMap(parsePrompts)

/** All ready-made prompts. If two have the same text, the first one is used. */
export const PROMPT_CATALOG: readonly PromptCatalogEntry[] = [
  ...[growth, everyday, documents, company, services].flatMap(parsePrompts),
  ...[
    ...INTEGRATION_PROMPTS,
    ...timeImportPrompts('harvest', 'Harvest'),
    ...timeImportPrompts('upwork', 'Upwork'),
    ...timeImportPrompts('paymo', 'Paymo'),
  ].map((entry) => ({ ...entry, integrationKeys: entry.requiresAnyIntegration ?? [] })),
]

/** Prompts for a service whose hours are imported into the app's own time tracking. */
function timeImportPrompts(key: string, name: string): PromptCatalogEntry[] {
  return parsePrompts(timeImport.replaceAll('{key}', key).replaceAll('{name}', name))
}

/**
 * Reads prompts from a text. Each has four lines: its ID with the abilities that it needs, the
 * label, the prompt, and the description. Placeholders for the user to fill in are in square
 * brackets.
 */
function parsePrompts(text: string): PromptCatalogEntry[] {
  return text
    .trim()
    .split('\n\n')
    .map((lines) => {
      const [names = '', label = '', prompt = '', description = ''] = lines.split('\n')
      const [id = '', ...runtimeIntents] = names.split(' ')
      return {
        id,
        group: getPromptGroup(id),
        label,
        prompt,
        description,
        mode: prompt.includes('[') ? 'edit' : 'send',
        ...getPromptRules(id),
        ...(runtimeIntents.length > 0 && { runtimeIntents }),
      }
    })
}
