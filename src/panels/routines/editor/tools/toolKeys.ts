/**
 * Maps outdated tool keys to the keys that have replaced them. An empty list means that the tool no
 * longer exists.
 */
const REPLACED_KEYS: Record<string, readonly string[] | undefined> = {
  read_my_calendar: ['calendar_list_events'],
  check_jira_tickets: ['jira_my_tickets', 'jira_search', 'jira_ticket_status', 'jira_late_tickets'],
  check_projects: ['project_list', 'project_search'],
  read_past_notes: ['thread_search'],
  client_profile_lookup: ['contact_lookup'],
  web_page_fetch: [],
}

/** Maps outdated keys that stand for a whole group of tools to the keys of these tools. */
const GROUP_KEYS: Record<string, readonly string[] | undefined> = {
  weather_conditions: ['weather_current', 'weather_forecast', 'weather_hourly', 'weather_alerts'],
  playbook_lookup: [
    'playbook_construction_specs',
    'playbook_construction_subcontracts',
    'playbook_software_contracts',
    'playbook_healthcare_contracts',
    'playbook_manufacturing_contracts',
    'playbook_marketing_contracts',
    'playbook_general_contracts',
    'playbook_real_estate_contracts',
  ],
}

/** Replaces outdated keys in the tools of a step, which are displayed but can't be selected. */
export const normalizeLegacyToolKeys = (keys: readonly string[]): string[] => [
  ...new Set(keys.flatMap((key) => REPLACED_KEYS[key] ?? [key])),
]

/**
 * Replaces outdated keys in a stored routine's list of tools by the current ones. Also replaces the
 * keys of groups, because the user selects each tool on its own. These tools come last.
 */
export function normalizeAndExpandToolKeys(keys: readonly string[]): string[] {
  const currentKeys = normalizeLegacyToolKeys(keys)
  return [
    ...new Set([
      ...currentKeys.filter((key) => !GROUP_KEYS[key]),
      ...currentKeys.flatMap((key) => GROUP_KEYS[key] ?? []),
    ]),
  ]
}
