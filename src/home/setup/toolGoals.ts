import { isObjectWithFields } from '../../lib/read.ts'
import { localStore } from '../../lib/storage.ts'
import { toggleTool, type ToolChoices, type ToolMenu } from '../../lib/toolMenu.ts'
import { getToolPlanStorageKey } from './progress.ts'

/** Goals that the user can choose, and the tools that help with them. */
export const TOOL_GOALS = [
  { key: 'create', label: 'Create designs, videos & more', tools: ['creatives'] },
  {
    key: 'sell',
    label: 'Find leads & win business',
    tools: ['market_intelligence', 'lead_tracker'],
  },
  {
    key: 'market',
    label: 'Market my business',
    tools: ['campaigns', 'newsletters', 'website_manager', 'website_chats'],
  },
  {
    key: 'clients',
    label: 'Manage clients & work',
    tools: [
      'client_companies',
      'project_manager',
      'service_requests',
      'meeting_notes',
      'time_tracking',
    ],
  },
  {
    key: 'money',
    label: 'Handle money & purchasing',
    tools: ['expense_tracker', 'finance_desk', 'commerce_desk', 'purchasing'],
  },
  { key: 'repeat', label: 'Automate repeat work', tools: ['routines', 'workflows'] },
] as const

export type GoalKey = (typeof TOOL_GOALS)[number]['key']

/** The goals that the user has selected, and whether each tool is shown in the menu. */
export interface ToolPlan {
  goals: readonly string[]
  values: ToolChoices
}

/** Returns the tools that a new user can turn on or off. */
export const getUnlockedTools = (menu: ToolMenu) =>
  menu.groups.flatMap(({ tools }) => tools.filter(({ locked }) => !locked))

export const canChooseTools = (menu: ToolMenu | null): menu is ToolMenu =>
  menu !== null &&
  menu.onboarding_enabled &&
  menu.can_manage &&
  menu.storage_ready &&
  getUnlockedTools(menu).length > 0

/** Returns for each available tool whether it is turned on for the selected goals. */
export function goalsToToolPreferences(menu: ToolMenu, goals: readonly string[]): ToolChoices {
  const suggestedKeys = new Set<string>(
    TOOL_GOALS.filter(({ key }) => goals.includes(key)).flatMap(({ tools }) => tools),
  )
  return getToolChoices(menu, (key) => suggestedKeys.has(key))
}

/** Returns for each available tool whether it is turned on. Unavailable tools are left out. */
export function getToolChoices(
  menu: ToolMenu,
  isToolEnabled: (key: string) => boolean,
): ToolChoices {
  const keys = getUnlockedTools(menu).map(({ key }) => key)
  const choices = Object.fromEntries(keys.map((key) => [key, isToolEnabled(key)]))
  const needsCompanies = choices['project_manager'] && keys.includes('client_companies')
  return needsCompanies ? toggleTool(choices, 'client_companies', true) : choices
}

/**
 * Returns the goals and tools that were selected on this device. Tools that are no longer available
 * are left out.
 */
export function readStoredToolPlan(menu: ToolMenu, storageKey: string): ToolPlan {
  const stored = localStore.readJson(getToolPlanStorageKey(storageKey), isObjectWithFields) ?? {}
  const { goals, values } = stored
  const storedValues = isObjectWithFields(values) ? values : {}
  return {
    goals: Array.isArray(goals) ? goals.filter((goal) => typeof goal === 'string') : [],
    values: getToolChoices(menu, (tool) => storedValues[tool] === true),
  }
}
