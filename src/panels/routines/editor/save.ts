import { id, optional, object } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { csrfToken } from '../../../lib/session.ts'
import { normalizeForSearch, hasNonLatinLetters } from '../../../lib/text.ts'
import { path } from '../../../lib/urls.ts'
import { request } from '../routines.ts'
import {
  outputDestinationCodes,
  getDestinationSettingsFields,
} from './destinations/destinations.ts'
import { withDocumentBinding } from './documents/binding.ts'
import type { EditedState } from './editedRoutineState.ts'
import type { RoutineEditForm, RoutineStep } from './form.ts'
import { buildTriggerConfig } from './schedule/schedule.ts'

const once = createIdempotentClient(request)

const FIELDS_REFUSED = 'Some fields need attention before saving.'

/** Saves a new or an existing routine, and returns its ID. */
export async function saveRoutine(
  routineId: number | null,
  routine: RoutineEditForm,
  isAdmin: boolean,
): Promise<number | null> {
  const fields = getRoutineSaveFields(routine, isAdmin)
  const form = new FormData()
  form.set('_token', csrfToken())
  for (const [name, value] of fields) form.set(name, value)
  const write = routineId ? once.update : once.create
  const { id: saved } = await write(routineId ? path`/${routineId}` : '', {
    form,
    identity: fields,
    errorMessageSources: ['message'],
    fallbackMessage: (status) =>
      status === 422
        ? FIELDS_REFUSED
        : status < 300
          ? 'Save failed'
          : `Save failed (HTTP ${status})`,
    isSuccess: ({ ok }) => ok === true,
    read: object({ id: optional(id) }),
  })
  return saved ?? routineId
}

/** Converts the routine's form to the fields of the save request. */
export function getRoutineSaveFields(
  form: RoutineEditForm,
  isAdmin: boolean,
): [name: string, value: string][] {
  const isMulti = form.shape === 'multi'
  const codes = outputDestinationCodes(form)
  const task = form.taskDescription
  return [
    ['shape', form.shape],
    ['multistep_payload', isMulti ? JSON.stringify(createMultiStepPayload(form)) : ''],
    ['trigger_type', form.trigger_type],
    ['trigger_cron', form.schedule_cron],
    ['trigger_aliases', form.trigger_aliases.join(', ')],
    ['trigger_config_json', JSON.stringify(buildTriggerConfig(form))],
    ['allowed_tools', isMulti ? '' : form.allowedTools.join(',')],
    ['output_destination', codes[0] ?? 'chat'],
    ['output_destinations_json', JSON.stringify(codes)],
    ...getDestinationSettingsFields(form),
    ['preferred_model', form.preferred_model ?? ''],
    ['fallback_model', form.fallback_model ?? ''],
    ['planner_model', form.planner_model ?? ''],
    ['user_task_description', task],
    ['max_iterations', '10'],
    ['cost_cap_cents', isMulti ? '500' : '200'],
    ['max_runtime_seconds', isMulti ? '3600' : '1800'],
    ...(isAdmin
      ? ([
          ['visibility', form.visibility],
          ['team_audience', form.team_audience ?? ''],
        ] as [string, string][])
      : []),
    ['name', form.name],
    ['slug', form.slug],
    ['description', form.description],
    ['status', form.status],
    [
      'system_prompt',
      withDocumentBinding(form.system_prompt.trim() ? form.system_prompt : task, form.document),
    ],
  ]
}

/**
 * Removes the error messages of fields that the user has changed. Also updates the general error
 * message above the form, which may be about one of these fields.
 */
export function removeErrorsOfChangedFields(
  errors: EditedState['errors'],
  form: RoutineEditForm,
  newForm: RoutineEditForm,
): Partial<EditedState> {
  const errorCount = Object.keys(errors).length
  if (errorCount === 0) return {}
  const remainingErrors = getErrorsOfUnchangedFields(errors, form, newForm)
  const remainingCount = Object.keys(remainingErrors).length
  if (remainingCount === errorCount) return {}
  return { errors: remainingErrors, error: remainingCount > 0 ? FIELDS_REFUSED : null }
}

/**
 * Returns the error messages that remain after the user has edited the routine's form. Errors of
 * fields that were changed are removed.
 */
function getErrorsOfUnchangedFields(
  errors: Readonly<Record<string, string>>,
  before: RoutineEditForm,
  after: RoutineEditForm,
): Record<string, string> {
  const getValuesByErrorField = (form: RoutineEditForm): Record<string, unknown> => ({
    ...form,
    ...Object.fromEntries(getRoutineSaveFields(form, true)),
    // Errors about `system_prompt` are displayed at the field for the task, so editing the task has
    // to remove them, too.
    system_prompt: `${form.taskDescription} ${form.system_prompt}`,
  })
  const [old, now] = [getValuesByErrorField(before), getValuesByErrorField(after)]
  return Object.fromEntries(Object.entries(errors).filter(([field]) => old[field] === now[field]))
}

const createMultiStepPayload = (form: RoutineEditForm) => ({
  decomposition_prompt: form.decomposition_prompt,
  synthesis_prompt: form.synthesis_prompt,
  parent_max_iterations: form.parent_max_iterations,
  steps: form.steps.map(toStepPayload),
})

/** Converts a step for the save request. Leaves out `run_status`, which is only for display. */
function toStepPayload({ run_status: _, ...step }: RoutineStep) {
  return { ...step, system_prompt: withDocumentBinding(step.system_prompt, step) }
}

const MAX_SLUG_LENGTH = 80

/**
 * Returns a slug for the name: "Morning Stock Watch!" becomes "morning-stock-watch", and "Отчёт"
 * something like "routine-512907".
 */
export function slugifyRoutineName(name: string): string {
  const slug = normalizeForSearch(name)
    .trim()
    .replaceAll(/[^a-z0-9\s_-]/g, '')
    .replaceAll(/\s+/g, '-')
    .replaceAll(/-+/g, '-')
    .replaceAll(/^-|-$/g, '')
  const isSlugMeaningful = slug !== '' && !hasNonLatinLetters(name)
  if (name.trim() === '' || isSlugMeaningful) return slug.slice(0, MAX_SLUG_LENGTH)
  // The slug lacks some characters of the name, so add a number to keep it different from others.
  const suffix = `-${hashText(name.trim())}`
  return (slug || 'routine').slice(0, MAX_SLUG_LENGTH - suffix.length) + suffix
}

/** Returns a number below 1,000,000 that depends on the text. */
const hashText = (text: string): number =>
  new TextEncoder().encode(text).reduce((sum, byte) => (sum * 31 + byte) % 999_983, 0)

/** If a routine has more steps than this, the user has to confirm before it is saved. */
export const MAX_STEPS_WITHOUT_CONFIRMATION = 12

const PERSONA = '{persona}'

const SAVE_FIELD_LABELS: Record<string, string | undefined> = {
  name: 'Name',
  slug: 'Internal ID',
  description: 'Description',
  status: 'Status',
  visibility: 'Visibility',
  team_audience: 'Team audience',
  system_prompt: `What should ${PERSONA} do?`,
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

/**
 * Returns the label that the editor shows for a field of the save request, for example in an error
 * message.
 */
export function saveFieldLabel(field: string, personaName = 'Quorvin'): string {
  const words = field.replaceAll('_', ' ')
  return (
    SAVE_FIELD_LABELS[field]?.replace(PERSONA, personaName) ??
    words.charAt(0).toUpperCase() + words.slice(1)
  )
}
