import type { RoutineEditForm } from './form.ts'
import type { RoutineStoreState } from './routineStoreState.ts'
import { FIELDS_REFUSED, getRoutineSaveFields } from './save.ts'

/**
 * Removes the error messages of fields that the user has changed. Also updates the general error
 * message above the form, which may be about one of these fields.
 */
export function removeErrorsOfChangedFields(
  fieldErrors: RoutineStoreState['fieldErrors'],
  previousForm: RoutineEditForm,
  newForm: RoutineEditForm,
): Partial<RoutineStoreState> {
  const errors = Object.entries(fieldErrors)
  if (errors.length === 0) return {}
  const previousValues = getValuesByErrorName(previousForm)
  const newValues = getValuesByErrorName(newForm)
  const remainingErrors = errors.filter(([name]) => previousValues[name] === newValues[name])
  if (remainingErrors.length === errors.length) return {}
  return {
    fieldErrors: Object.fromEntries(remainingErrors),
    submitError: remainingErrors.length > 0 ? FIELDS_REFUSED : null,
  }
}

/** An error has the name of either a field of the form or a field of the save request. */
const getValuesByErrorName = (form: RoutineEditForm): Record<string, unknown> => ({
  ...form,
  // Include the fields that only admins can change.
  ...Object.fromEntries(getRoutineSaveFields(form, { isAdmin: true })),
  // Errors about `system_prompt` are displayed at the field for the task, so editing the task has
  // to remove them, too.
  system_prompt: `${form.taskDescription} ${form.system_prompt}`,
})

/** Returns the label that the editor shows for a field of the save request. */
export function saveFieldLabel(field: string, personaName = 'Quorvin'): string {
  if (field === 'system_prompt') return `What should ${personaName} do?`
  const words = field.replaceAll('_', ' ')
  return SAVE_FIELD_LABELS[field] ?? words.charAt(0).toUpperCase() + words.slice(1)
}

const SAVE_FIELD_LABELS: Record<string, string | undefined> = {
  name: 'Name',
  slug: 'Internal ID',
  description: 'Description',
  status: 'Status',
  visibility: 'Visibility',
  team_audience: 'Team audience',
  decomposition_prompt: 'Decomposition prompt',
  synthesis_prompt: 'Synthesis prompt',
  parent_max_iterations: 'Reviewer iterations',
  multistep_payload: 'Multi-step config',
  shape: 'Routine shape',
  trigger_type: 'Trigger',
  trigger_cron: 'Schedule',
  trigger_aliases: 'Trigger phrases',
  trigger_config_json: 'Trigger config',
  allowed_tools: 'Tools',
  output_destination: 'Where to send results',
  output_email_to: 'Email recipient',
  output_email_subject: 'Email subject',
  output_slack_channel: 'Slack channel',
  output_slack_webhook: 'Slack webhook',
  output_jira_project: 'Jira project',
  output_jira_issue_type: 'Jira issue type',
  output_jira_ticket: 'Jira ticket',
  output_github_owner: 'GitHub owner',
  output_github_repo: 'GitHub repo',
  output_github_labels: 'GitHub labels',
  output_onedrive_folder: 'OneDrive folder',
  output_onedrive_filename: 'OneDrive filename',
  output_hubspot_module: 'HubSpot association',
  output_hubspot_id: 'HubSpot record ID',
  output_jobnimbus_assignee: 'JobNimbus assignee',
  output_jobnimbus_related_id: 'JobNimbus related record',
  output_jobnimbus_task_type: 'JobNimbus task type',
  output_zoho_priority: 'Zoho priority',
  output_reminder_offset: 'Reminder offset',
  output_reminder_delivery: 'Reminder delivery',
  preferred_model: 'Primary model',
  fallback_model: 'Backup model',
  max_iterations: 'Max iterations',
  cost_cap_cents: 'Cost cap',
  max_runtime_seconds: 'Max runtime',
}
