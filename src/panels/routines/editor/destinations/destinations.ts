import type { RoutineEditForm } from '../form.ts'

interface Setting {
  /** Name of the setting in the save request. */
  requestName: string
  /** Name of the setting in the data that the service returns. */
  responseName: string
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
      to: { requestName: 'output_email_to', responseName: 'to' },
      subject: { requestName: 'output_email_subject', responseName: 'subject_template' },
    },
  },
  reminder: {
    code: 'reminder',
    settings: {
      offset: { requestName: 'output_reminder_offset', responseName: 'due_offset' },
      delivery: { requestName: 'output_reminder_delivery', responseName: 'delivery_type' },
    },
  },
  slack: {
    code: 'slack',
    settings: {
      channel_id: { requestName: 'output_slack_channel', responseName: 'channel_id' },
      webhook: { requestName: 'output_slack_webhook', responseName: 'webhook_url' },
    },
  },
  jira: {
    code: 'jira_comment',
    settings: {
      project: { requestName: 'output_jira_project', responseName: 'project_key' },
      issue_type: { requestName: 'output_jira_issue_type', responseName: 'issue_type' },
      ticket: { requestName: 'output_jira_ticket', responseName: 'ticket_key' },
    },
  },
  github: {
    code: 'github_issue',
    settings: {
      owner: { requestName: 'output_github_owner', responseName: 'github_owner' },
      repo: { requestName: 'output_github_repo', responseName: 'github_repo' },
      labels: { requestName: 'output_github_labels', responseName: 'github_labels' },
    },
  },
  gdrive: {
    code: 'google_drive',
    isObsolete: true,
    settings: {
      folder: { requestName: 'output_gdrive_folder', responseName: 'folder_id' },
      filename: { requestName: 'output_gdrive_filename', responseName: 'filename_template' },
    },
  },
  onedrive: {
    code: 'onedrive',
    settings: {
      folder: { requestName: 'output_onedrive_folder', responseName: 'folder_id' },
      filename: { requestName: 'output_onedrive_filename', responseName: 'filename_template' },
    },
  },
  hubspot: {
    code: 'hubspot_note',
    settings: {
      module: { requestName: 'output_hubspot_module', responseName: 'associated_module' },
      id: { requestName: 'output_hubspot_id', responseName: 'associated_id' },
    },
  },
  jobnimbus: {
    code: 'jobnimbus_task',
    settings: {
      related_id: { requestName: 'output_jobnimbus_related_id', responseName: 'related_id' },
      task_type: { requestName: 'output_jobnimbus_task_type', responseName: 'record_type_name' },
      assignee: { requestName: 'output_jobnimbus_assignee', responseName: 'assignee_id' },
    },
  },
  zoho: {
    code: 'zoho_task',
    settings: {
      priority: { requestName: 'output_zoho_priority', responseName: 'priority' },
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
  const defaultsByResponseName: Record<string, string | undefined> = {
    to: userEmail,
    issue_type: 'Task',
  }
  const outputs = ALL_DESTINATIONS.map(([key, { code, settings }]) => {
    const values = Object.entries(settings).map(([name, { responseName }]) => [
      name,
      textOrNumberToString(config[responseName]) || (defaultsByResponseName[responseName] ?? ''),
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
  return settings[settingName]?.requestName ?? ''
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
}: WithOutput): [requestName: string, value: string][] =>
  ALL_DESTINATIONS.flatMap(([key, { settings }]) =>
    Object.entries(settings).map(([name, { requestName }]): [string, string] => [
      requestName,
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
