import type { RoutineEditForm } from '../form.ts'

interface Setting {
  /** Name of the setting in the save request. */
  field: string
  /** Name of the setting in the data that the service returns. */
  stored: string
}

interface Destination {
  /** Name by which the service identifies the destination. */
  code: string
  settings: Record<string, Setting>
  /** Whether the destination only occurs in stored routines. The save request doesn't list it. */
  isObsolete?: boolean
}

/**
 * Where the results of a routine can be sent in addition to the chat. The save request lists these
 * destinations in the same order.
 */
const DESTINATIONS = {
  email: {
    code: 'email',
    settings: {
      to: { field: 'output_email_to', stored: 'to' },
      subject: { field: 'output_email_subject', stored: 'subject_template' },
    },
  },
  reminder: {
    code: 'reminder',
    settings: {
      offset: { field: 'output_reminder_offset', stored: 'due_offset' },
      delivery: { field: 'output_reminder_delivery', stored: 'delivery_type' },
    },
  },
  slack: {
    code: 'slack',
    settings: {
      channel_id: { field: 'output_slack_channel', stored: 'channel_id' },
      webhook: { field: 'output_slack_webhook', stored: 'webhook_url' },
    },
  },
  jira: {
    code: 'jira_comment',
    settings: {
      project: { field: 'output_jira_project', stored: 'project_key' },
      issue_type: { field: 'output_jira_issue_type', stored: 'issue_type' },
      ticket: { field: 'output_jira_ticket', stored: 'ticket_key' },
    },
  },
  github: {
    code: 'github_issue',
    settings: {
      owner: { field: 'output_github_owner', stored: 'github_owner' },
      repo: { field: 'output_github_repo', stored: 'github_repo' },
      labels: { field: 'output_github_labels', stored: 'github_labels' },
    },
  },
  gdrive: {
    code: 'google_drive',
    isObsolete: true,
    settings: {
      folder: { field: 'output_gdrive_folder', stored: 'folder_id' },
      filename: { field: 'output_gdrive_filename', stored: 'filename_template' },
    },
  },
  onedrive: {
    code: 'onedrive',
    settings: {
      folder: { field: 'output_onedrive_folder', stored: 'folder_id' },
      filename: { field: 'output_onedrive_filename', stored: 'filename_template' },
    },
  },
  hubspot: {
    code: 'hubspot_note',
    settings: {
      module: { field: 'output_hubspot_module', stored: 'associated_module' },
      id: { field: 'output_hubspot_id', stored: 'associated_id' },
    },
  },
  jobnimbus: {
    code: 'jobnimbus_task',
    settings: {
      related_id: { field: 'output_jobnimbus_related_id', stored: 'related_id' },
      task_type: { field: 'output_jobnimbus_task_type', stored: 'record_type_name' },
      assignee: { field: 'output_jobnimbus_assignee', stored: 'assignee_id' },
    },
  },
  zoho: {
    code: 'zoho_task',
    settings: {
      priority: { field: 'output_zoho_priority', stored: 'priority' },
    },
  },
} satisfies Record<string, Destination>

export type DestinationKey = keyof typeof DESTINATIONS

interface OutputDestination {
  enabled: boolean
  settings: Readonly<Record<string, string>>
}

export type Outputs = Readonly<Record<DestinationKey, OutputDestination>>

const ALL_DESTINATIONS = Object.entries(DESTINATIONS) as [DestinationKey, Destination][]

export function parseOutputDestinations(
  enabledCodes: readonly string[],
  config: Readonly<Record<string, unknown>>,
  userEmail: string,
): Outputs {
  const defaultsByStoredName: Record<string, string | undefined> = {
    to: userEmail,
    issue_type: 'Task',
  }
  const outputs = ALL_DESTINATIONS.map(([key, { code, settings }]) => {
    const values = Object.entries(settings).map(([name, { stored }]) => [
      name,
      textOrNumberToString(config[stored]) || (defaultsByStoredName[stored] ?? ''),
    ])
    return [key, { enabled: enabledCodes.includes(code), settings: Object.fromEntries(values) }]
  })
  return Object.fromEntries(outputs) as Outputs
}

/**
 * Returns the name of a setting in the save request. The service's error messages for the setting
 * have the same name.
 */
export function getSettingRequestField(destination: DestinationKey, settingName: string): string {
  const settings: Record<string, Setting> = DESTINATIONS[destination].settings
  return settings[settingName]?.field ?? ''
}

type WithOutput = Pick<RoutineEditForm, 'output'>

/**
 * Returns the names by which the service identifies the selected destinations. Returns only "chat"
 * if none is selected.
 */
export function outputDestinationCodes({ output }: WithOutput): string[] {
  const codes = ALL_DESTINATIONS.filter(
    ([key, { isObsolete }]) => !isObsolete && output[key].enabled,
  ).map(([, { code }]) => code)
  return codes.length > 0 ? codes : ['chat']
}

/**
 * Returns the settings of all destinations, such as the email address, as fields of the save
 * request.
 */
export const getDestinationSettingsFields = ({
  output,
}: WithOutput): [field: string, value: string][] =>
  ALL_DESTINATIONS.flatMap(([key, { settings }]) =>
    Object.entries(settings).map(([name, { field }]): [string, string] => [
      field,
      output[key].settings[name] ?? '',
    ]),
  )

/**
 * Reads the options of a select field, such as Slack channels, from the response. It contains
 * either a list of records, or an object with an ID and name for each option.
 */
export function readDestinationChoices(storedChoices: unknown): { id: string; name: string }[] {
  if (typeof storedChoices !== 'object' || storedChoices === null) return []
  const choices = Array.isArray(storedChoices)
    ? (storedChoices as Record<string, unknown>[]).map((entry) => [
        entry['key'] || entry['id'],
        entry['name'],
      ])
    : Object.entries(storedChoices)
  return choices
    .map(([id, name]) => ({ id: textOrNumberToString(id), name: textOrNumberToString(name) }))
    .filter(({ id }) => id !== '')
}

const textOrNumberToString = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''
