import {
  readAnyValue,
  toObjectOrEmpty,
  flag,
  id,
  isObjectWithFields,
  list,
  toArrayOrEmpty,
  optional,
  object,
  text,
  toTextOrEmpty,
  type Fields,
  type Read,
} from '../../../lib/read.ts'
import { isDocumentComparisonRoutine, readDocumentCoverageList } from '../documentSteps.ts'
import { request } from '../request.ts'
import { readObjectOrJson, readStringsFromListOrJson } from '../storedJson.ts'
import { parseOutputDestinations } from './destinations/destinations.ts'
import { NO_DOCUMENT, parseDocumentBinding, stripDocumentBinding } from './documents/binding.ts'
import {
  getDefaultRoutineForm,
  type RoutineEditorData,
  type RoutineEditForm,
  type RoutineStep,
} from './form.ts'
import { readRoutineTrigger } from './schedule/schedule.ts'
import { makeStepKey } from './steps/steps.ts'
import { normalizeLegacyToolKeys, normalizeAndExpandToolKeys } from './tools/toolKeys.ts'

const readReply = object({
  /** The routine. Missing if the form is for a new one. */
  subagent: optional(toObjectOrEmpty),
  existing_step_data: readAnyValue,
  role: text,
  user_email: text,
  prefill_task: text,
  user_integrations: readAnyValue,
  existing_standalone_routines: list(object({ id, name: text, slug: text, description: text })),
  slack_channels: readAnyValue,
  jira_projects: readAnyValue,
  resolved_preferred_model: optional(text),
  resolved_fallback_model: optional(text),
  resolved_planner_model: optional(text),
})

type EditFormReply = Read<typeof readReply>

export interface LoadedForm {
  form: RoutineEditForm
  editorData: RoutineEditorData
}

/** Loads a routine for the editor. If the ID is null, loads the defaults for a new one. */
export const loadRoutineEditForm = (
  routineId: number | null,
  isComparing = false,
): Promise<LoadedForm> =>
  request('/edit-form', {
    query: { id: routineId },
    // Reject a response without the routine. It would look like an empty routine, and saving would
    // overwrite the real one.
    isSuccess: ({ subagent }) => routineId === null || isObjectWithFields(subagent),
    read: (answer) => readRoutineEditForm(answer, isComparing),
  })

export function readRoutineEditForm(response: unknown, isComparing = false): LoadedForm {
  const reply = readReply(response)
  const { subagent } = reply
  return {
    form: subagent ? readRoutineForm(subagent, reply) : getPrefilledRoutineForm(reply, isComparing),
    editorData: {
      created_at: toTextOrEmpty(subagent?.['created_at']) || null,
      last_run_at: toTextOrEmpty(subagent?.['last_run_at']) || null,
      isAdmin: reply.role === 'admin' || reply.role === 'super_admin',
      integrations: reply.user_integrations,
      standalone: reply.existing_standalone_routines,
      slackChannels: reply.slack_channels,
      jiraProjects: reply.jira_projects,
    },
  }
}

const getAiModelFields = (reply: EditFormReply) => ({
  preferred_model: reply.resolved_preferred_model,
  fallback_model: reply.resolved_fallback_model,
  planner_model: reply.resolved_planner_model,
})

const getPrefilledRoutineForm = (reply: EditFormReply, isComparing: boolean): RoutineEditForm => ({
  ...getDefaultRoutineForm(isComparing),
  taskDescription: reply.prefill_task,
  output: parseOutputDestinations([], {}, reply.user_email),
})

function readRoutineForm(routine: Fields, reply: EditFormReply): RoutineEditForm {
  const getRoutineFieldText = (name: string) => toTextOrEmpty(routine[name])
  const isMultiStep = flag(routine['has_subroutines'])
  const config = readObjectOrJson(routine['output_config'])
  const destinations = readStringsFromListOrJson(routine['output_destinations'])
  const audience = routine['team_audience']
  const status = getRoutineFieldText('status')
  const prompt = getRoutineFieldText('system_prompt')
  return {
    ...getDefaultRoutineForm(),
    ...readRoutineTrigger(routine, readObjectOrJson(routine['trigger_config'])),
    ...getAiModelFields(reply),
    visibility: routine['visibility'] === 'team' ? 'team' : 'personal',
    team_audience: audience === 'admins_only' || audience === 'staff_and_admins' ? audience : null,
    name: getRoutineFieldText('name'),
    slug: getRoutineFieldText('slug'),
    description: getRoutineFieldText('description'),
    status: status === 'active' || status === 'paused' ? status : 'draft',
    routine_mode: isMultiStep ? 'multi' : 'single',
    shape: isMultiStep ? 'multi' : 'single',
    document: parseDocumentBinding(prompt) ?? NO_DOCUMENT,
    compare_review_depth: config['review_depth'] === 'quick' ? 'quick' : 'full',
    compare_user_instructions: toTextOrEmpty(config['user_instructions']),
    conformance_documents: readDocumentCoverageList(config),
    is_conformance_recipe: isDocumentComparisonRoutine(config),
    taskDescription: getRoutineFieldText('user_task_description'),
    system_prompt: stripDocumentBinding(prompt),
    decomposition_prompt: getRoutineFieldText('decomposition_prompt'),
    synthesis_prompt: getRoutineFieldText('synthesis_prompt'),
    parent_max_iterations: Number(routine['parent_max_iterations']) || 3,
    steps: isMultiStep ? readRoutineSteps(reply.existing_step_data, normalizeLegacyToolKeys) : [],
    allowedTools: normalizeAndExpandToolKeys(readStringsFromListOrJson(routine['allowed_tools'])),
    output: parseOutputDestinations(
      destinations.length > 0
        ? destinations
        : [getRoutineFieldText('output_destination') || 'chat'],
      config,
      reply.user_email,
    ),
  }
}

/**
 * Reads the steps of a stored routine or of a generated draft. `readTools` can replace outdated keys
 * of tools.
 */
export function readRoutineSteps(
  storedSteps: unknown,
  readTools: (keys: readonly string[]) => readonly string[] = (keys) => keys,
): RoutineStep[] {
  const steps: RoutineStep[] = []
  for (const entry of toArrayOrEmpty(storedSteps)) {
    const step = readObjectOrJson(entry)
    const getStepFieldText = (name: string) => toTextOrEmpty(step[name])
    const prompt = getStepFieldText('system_prompt')
    const binding = parseDocumentBinding(prompt)
    steps.push({
      task_key: getStepFieldText('task_key') || makeStepKey(getStepFieldText('name'), steps),
      reuse_existing_id: Number(step['reuse_existing_id']) || null,
      name: getStepFieldText('name'),
      description: getStepFieldText('description'),
      system_prompt: binding ? stripDocumentBinding(prompt) : prompt,
      allowed_tools: readTools(readStringsFromListOrJson(step['allowed_tools'])),
      depends_on: readStringsFromListOrJson(step['depends_on']),
      step_role: step['step_role'] === 'reviewer' ? 'reviewer' : 'worker',
      reviews: readStringsFromListOrJson(step['reviews']),
      run_status: getStepFieldText('run_status'),
      ...(binding ?? NO_DOCUMENT),
    })
  }
  return steps
}
