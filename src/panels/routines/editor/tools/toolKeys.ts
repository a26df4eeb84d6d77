/** Keys of tools that have other names by now; one has gone for good. */
const RETIRED: Record<string, readonly string[] | undefined> = {
  read_my_calendar: ['calendar_list_events'],
  check_jira_tickets: ['jira_my_tickets', 'jira_search', 'jira_ticket_status', 'jira_late_tickets'],
  check_projects: ['project_list', 'project_search'],
  read_past_notes: ['thread_search'],
  client_profile_lookup: ['contact_lookup'],
  web_page_fetch: [],
}

/** What once stood for a whole group, in the tools of a routine. */
const GROUPS: Record<string, readonly string[] | undefined> = {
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

export const normalizeLegacyToolKeys = (keys: readonly string[]): string[] => [
  ...new Set(keys.flatMap((key) => RETIRED[key] ?? [key])),
]

/** The tools of a stored routine; what stood for a group comes last. */
export function readToolKeys(keys: readonly string[]): string[] {
  const known = normalizeLegacyToolKeys(keys)
  return [
    ...new Set([
      ...known.filter((key) => !GROUPS[key]),
      ...known.flatMap((key) => GROUPS[key] ?? []),
    ]),
  ]
}

/** Whether an outside service is connected, by what the service says under its name. */
export function hasConnectedIntegration(map: unknown, key: string): boolean {
  if (typeof map !== 'object' || map === null || !Object.hasOwn(map, key)) return false
  const value = (map as Record<string, unknown>)[key]
  if (typeof value === 'string') return value !== ''
  if (typeof value === 'object' && value !== null) return Object.keys(value).length > 0
  return value === true
}
