import {
  isDocumentComparisonRoutine,
  readDocumentCoverageList,
  type DocumentCoverage,
} from '../documentSteps.ts'
import { request } from '../request.ts'
import { readObjectOrJson, readStringsFromListOrJson } from '../storedJson.ts'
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
import {
  NO_DOCUMENT,
  parseDocumentBinding,
  stripDocumentBinding,
  type DocumentBinding,
} from './documents/binding.ts'
import { parseOutputDestinations, type Outputs } from './destinations/destinations.ts'
import { getDefaultRoutineTrigger, readRoutineTrigger, type Trigger } from './schedule/schedule.ts'
import { makeStepKey } from './steps/steps.ts'
import { normalizeLegacyToolKeys, normalizeAndExpandToolKeys } from './tools/toolKeys.ts'

/** All settings of a routine that the user can change in the editor. */
export interface RoutineEditForm extends Trigger {
  visibility: 'personal' | 'team'
  team_audience: 'admins_only' | 'staff_and_admins' | null
  name: string
  slug: string
  description: string
  status: 'draft' | 'active' | 'paused'
  routine_mode: 'auto' | 'single' | 'multi' | 'compare'
  /** Whether the routine has a single step or several steps. */
  shape: 'single' | 'multi'
  /** The document that a single-step routine reviews. */
  document: DocumentBinding
  compare_docs: readonly ComparedDocument[]
  compare_allowed_tools: readonly string[]
  compare_suggested_tools: readonly string[]
  compare_export_format: string
  compare_review_depth: 'full' | 'quick'
  compare_user_instructions: string
  conformance_documents: readonly DocumentCoverage[]
  /**
   * Whether the routine compares documents. The steps of such a routine were created by the
   * service.
   */
  is_conformance_recipe: boolean
  taskDescription: string
  system_prompt: string
  decomposition_prompt: string
  synthesis_prompt: string
  parent_max_iterations: number
  steps: readonly RoutineStep[]
  allowedTools: readonly string[]
  suggestedTools: readonly string[]
  output: Outputs
  preferred_model: string | null
  fallback_model: string | null
  planner_model: string | null
}

export interface ComparedDocument {
  file_id: number
  name: string
  role: string
}

/** One step of a multi-step routine. */
export interface RoutineStep extends DocumentBinding {
  /**
   * Identifies the step within the routine. Other steps refer to it in `depends_on` and `reviews`.
   */
  task_key: string
  /** ID of the existing routine that runs as this step, or null if the step is new. */
  reuse_existing_id: number | null
  name: string
  description: string
  system_prompt: string
  allowed_tools: readonly string[]
  depends_on: readonly string[]
  step_role: 'worker' | 'reviewer'
  reviews: readonly string[]
  /**
   * Status of the step in the last run of the routine. Empty before the first run. It is never sent
   * back to the service.
   */
  run_status: string
}

/**
 * Data for the editor that the service returns together with the routine, such as the user's
 * connected integrations.
 */
export interface RoutineEditorData {
  created_at: string | null
  last_run_at: string | null
  /** Whether the user is an admin, who can share routines with the team. */
  isAdmin: boolean
  integrations: unknown
  standalone: readonly ReusableRoutine[]
  slackChannels: unknown
  jiraProjects: unknown
}

const readReusable = object({ id, name: text, slug: text, description: text })

export type ReusableRoutine = Read<typeof readReusable>

const readReply = object({
  subagent: optional(toObjectOrEmpty),
  existing_step_data: readAnyValue,
  role: text,
  user_email: text,
  prefill_task: text,
  user_integrations: readAnyValue,
  existing_standalone_routines: list(readReusable),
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

export const BASE_COMPARE_TOOLS = ['playbook_search_any', 'playbook_list_all', 'web_search']

export const getDefaultRoutineForm = (isComparing = false): RoutineEditForm => ({
  ...getDefaultRoutineTrigger(),
  visibility: 'personal',
  team_audience: null,
  name: '',
  slug: '',
  description: '',
  status: 'draft',
  routine_mode: isComparing ? 'compare' : 'auto',
  shape: isComparing ? 'multi' : 'single',
  document: NO_DOCUMENT,
  compare_docs: [],
  compare_allowed_tools: BASE_COMPARE_TOOLS,
  compare_suggested_tools: BASE_COMPARE_TOOLS,
  compare_export_format: 'pdf',
  compare_review_depth: 'full',
  compare_user_instructions: '',
  conformance_documents: [],
  is_conformance_recipe: false,
  taskDescription: '',
  system_prompt: '',
  decomposition_prompt: '',
  synthesis_prompt: '',
  parent_max_iterations: 3,
  steps: [],
  allowedTools: [],
  suggestedTools: [],
  output: parseOutputDestinations([], {}, ''),
  preferred_model: null,
  fallback_model: null,
  planner_model: null,
})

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

/** Reads the steps of a stored routine or of a generated draft. */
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
