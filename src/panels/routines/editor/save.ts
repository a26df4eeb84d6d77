import { id, optional, object } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { csrfToken } from '../../../lib/session.ts'
import { path } from '../../../lib/urls.ts'
import { request } from '../request.ts'
import {
  outputDestinationCodes,
  getDestinationSettingsFields,
} from './destinations/destinations.ts'
import { withDocumentBinding } from './documents/binding.ts'
import type { RoutineEditForm, RoutineStep } from './form.ts'
import { buildTriggerConfig } from './schedule/schedule.ts'

const idempotentRequest = createIdempotentClient(request)

export const FIELDS_REFUSED = 'Some fields need attention before saving.'

/** Saves a new or an existing routine, and returns its ID. */
export async function saveRoutine(
  routineId: number | null,
  form: RoutineEditForm,
  isAdmin: boolean,
): Promise<number | null> {
  const fields = getRoutineSaveFields(form, { isAdmin })
  const formData = new FormData()
  formData.set('_token', csrfToken())
  for (const [name, value] of fields) formData.set(name, value)
  const createOrUpdate = routineId ? idempotentRequest.update : idempotentRequest.create
  const { id: savedId } = await createOrUpdate(routineId ? path`/${routineId}` : '', {
    form: formData,
    // The fields identify a retry. The form data doesn't, because it also contains the token.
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
  return savedId ?? routineId
}

/** Converts the routine's form to the fields of the save request. */
export function getRoutineSaveFields(
  form: RoutineEditForm,
  { isAdmin }: { isAdmin: boolean },
): [name: string, value: string][] {
  const isMultiStep = form.shape === 'multi'
  // Until the assistant has written a prompt, the task itself is the prompt.
  const promptOrTask = form.system_prompt.trim() ? form.system_prompt : form.taskDescription
  const destinationCodes = outputDestinationCodes(form)
  return [
    ['shape', form.shape],
    ['multistep_payload', isMultiStep ? JSON.stringify(createMultiStepPayload(form)) : ''],
    ['trigger_type', form.trigger_type],
    ['trigger_cron', form.schedule_cron],
    ['trigger_aliases', form.trigger_aliases.join(', ')],
    ['trigger_config_json', JSON.stringify(buildTriggerConfig(form))],
    ['allowed_tools', isMultiStep ? '' : form.allowedTools.join(',')],
    ['output_destination', destinationCodes[0] ?? 'chat'],
    ['output_destinations_json', JSON.stringify(destinationCodes)],
    ...getDestinationSettingsFields(form),
    ['preferred_model', form.preferred_model ?? ''],
    ['fallback_model', form.fallback_model ?? ''],
    ['planner_model', form.planner_model ?? ''],
    ['user_task_description', form.taskDescription],
    ['max_iterations', '10'],
    ['cost_cap_cents', isMultiStep ? '500' : '200'],
    ['max_runtime_seconds', isMultiStep ? '3600' : '1800'],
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
    ['system_prompt', withDocumentBinding(promptOrTask, form.document)],
  ]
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
