import {
  isComparison,
  readCoverage,
  readObject,
  readTexts,
  request,
  type ReadDocument,
} from '../routines.ts'
import {
  asIs,
  fieldsOf,
  flag,
  id,
  isFields,
  list,
  listOf,
  maybe,
  record,
  text,
  textOf,
  type Fields,
  type Read,
} from '../../../lib/read.ts'
import {
  NO_DOCUMENT,
  parseDocumentBinding,
  stripDocumentBinding,
  type DocumentBinding,
} from './documents/binding.ts'
import { readOutputs, type Outputs } from './destinations/destinations.ts'
import { newTrigger, readTrigger, type Trigger } from './schedule/schedule.ts'
import { makeStepKey } from './steps/steps.ts'
import { normalizeLegacyToolKeys, readToolKeys } from './tools/toolKeys.ts'

/** All that can be said about a routine, as it is edited. */
export interface RoutineEditForm extends Trigger {
  visibility: 'personal' | 'team'
  team_audience: 'admins_only' | 'staff_and_admins' | null
  name: string
  slug: string
  description: string
  status: 'draft' | 'active' | 'paused'
  routine_mode: 'auto' | 'single' | 'multi' | 'compare'
  /** What the service gets to know of the mode. */
  shape: 'single' | 'multi'
  /** The document that the whole routine reviews. */
  document: DocumentBinding
  compare_docs: readonly ComparedDocument[]
  compare_allowed_tools: readonly string[]
  compare_suggested_tools: readonly string[]
  compare_export_format: string
  compare_review_depth: 'full' | 'quick'
  compare_user_instructions: string
  conformance_documents: readonly ReadDocument[]
  /** It compares documents, and its steps are the service's work. */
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

/** A focused routine that does one part of the work. */
export interface RoutineStep extends DocumentBinding {
  /** Other steps name it by this. */
  task_key: string
  /** It stands for a routine that was there before. */
  reuse_existing_id: number | null
  name: string
  description: string
  system_prompt: string
  allowed_tools: readonly string[]
  depends_on: readonly string[]
  step_role: 'worker' | 'reviewer'
  reviews: readonly string[]
  /** How its last run went, if it has, which is never sent back. */
  run_status: string
}

/** What the service says beside the routine itself. */
export interface RoutineContext {
  created_at: string | null
  last_run_at: string | null
  /** May say for whom a routine is. */
  isAdmin: boolean
  integrations: unknown
  standalone: readonly ReusableRoutine[]
  slackChannels: unknown
  jiraProjects: unknown
}

const readReusable = record({ id, name: text, slug: text, description: text })

export type ReusableRoutine = Read<typeof readReusable>

const readReply = record({
  subagent: maybe(fieldsOf),
  existing_step_data: asIs,
  role: text,
  user_email: text,
  prefill_task: text,
  user_integrations: asIs,
  existing_standalone_routines: list(readReusable),
  slack_channels: asIs,
  jira_projects: asIs,
  resolved_preferred_model: maybe(text),
  resolved_fallback_model: maybe(text),
  resolved_planner_model: maybe(text),
})

type EditFormReply = Read<typeof readReply>

export interface LoadedForm {
  form: RoutineEditForm
  context: RoutineContext
}

export const BASE_COMPARE_TOOLS = ['playbook_search_any', 'playbook_list_all', 'web_search']

export const newRoutineForm = (isComparing = false): RoutineEditForm => ({
  ...newTrigger(),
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
  output: readOutputs([], {}, ''),
  preferred_model: null,
  fallback_model: null,
  planner_model: null,
})

/** Null asks for what a new routine begins with. */
export const loadRoutineEditForm = (
  routineId: number | null,
  isComparing = false,
): Promise<LoadedForm> =>
  request('/edit-form', {
    query: { id: routineId },
    // A routine that isn't there must not be taken for an empty one, and saved as such.
    accept: ({ subagent }) => routineId === null || isFields(subagent),
    read: (answer) => readEditForm(answer, isComparing),
  })

export function readEditForm(answer: unknown, isComparing = false): LoadedForm {
  const reply = readReply(answer)
  const { subagent } = reply
  return {
    form: subagent ? readRoutineForm(subagent, reply) : beginForm(reply, isComparing),
    context: {
      created_at: textOf(subagent?.['created_at']) || null,
      last_run_at: textOf(subagent?.['last_run_at']) || null,
      isAdmin: reply.role === 'admin' || reply.role === 'super_admin',
      integrations: reply.user_integrations,
      standalone: reply.existing_standalone_routines,
      slackChannels: reply.slack_channels,
      jiraProjects: reply.jira_projects,
    },
  }
}

const modelsIn = (reply: EditFormReply) => ({
  preferred_model: reply.resolved_preferred_model,
  fallback_model: reply.resolved_fallback_model,
  planner_model: reply.resolved_planner_model,
})

const beginForm = (reply: EditFormReply, isComparing: boolean): RoutineEditForm => ({
  ...newRoutineForm(isComparing),
  taskDescription: reply.prefill_task,
  output: readOutputs([], {}, reply.user_email),
})

function readRoutineForm(routine: Fields, reply: EditFormReply): RoutineEditForm {
  const written = (name: string) => textOf(routine[name])
  const isMulti = flag(routine['has_subroutines'])
  const config = readObject(routine['output_config'])
  const destinations = readTexts(routine['output_destinations'])
  const audience = routine['team_audience']
  const status = written('status')
  const prompt = written('system_prompt')
  return {
    ...newRoutineForm(),
    ...readTrigger(routine, readObject(routine['trigger_config'])),
    ...modelsIn(reply),
    visibility: routine['visibility'] === 'team' ? 'team' : 'personal',
    team_audience: audience === 'admins_only' || audience === 'staff_and_admins' ? audience : null,
    name: written('name'),
    slug: written('slug'),
    description: written('description'),
    status: status === 'active' || status === 'paused' ? status : 'draft',
    routine_mode: isMulti ? 'multi' : 'single',
    shape: isMulti ? 'multi' : 'single',
    document: parseDocumentBinding(prompt) ?? NO_DOCUMENT,
    compare_review_depth: config['review_depth'] === 'quick' ? 'quick' : 'full',
    compare_user_instructions: textOf(config['user_instructions']),
    conformance_documents: readCoverage(config),
    is_conformance_recipe: isComparison(config),
    taskDescription: written('user_task_description'),
    system_prompt: stripDocumentBinding(prompt),
    decomposition_prompt: written('decomposition_prompt'),
    synthesis_prompt: written('synthesis_prompt'),
    parent_max_iterations: Number(routine['parent_max_iterations']) || 3,
    steps: isMulti ? readSteps(reply.existing_step_data, normalizeLegacyToolKeys) : [],
    allowedTools: readToolKeys(readTexts(routine['allowed_tools'])),
    output: readOutputs(
      destinations.length > 0 ? destinations : [written('output_destination') || 'chat'],
      config,
      reply.user_email,
    ),
  }
}

/** Steps as the service stores or proposes them. */
export function readSteps(
  found: unknown,
  readTools: (keys: readonly string[]) => readonly string[] = (keys) => keys,
): RoutineStep[] {
  const steps: RoutineStep[] = []
  for (const entry of listOf(found)) {
    const step = readObject(entry)
    const written = (name: string) => textOf(step[name])
    const prompt = written('system_prompt')
    const binding = parseDocumentBinding(prompt)
    steps.push({
      task_key: written('task_key') || makeStepKey(written('name'), steps),
      reuse_existing_id: Number(step['reuse_existing_id']) || null,
      name: written('name'),
      description: written('description'),
      system_prompt: binding ? stripDocumentBinding(prompt) : prompt,
      allowed_tools: readTools(readTexts(step['allowed_tools'])),
      depends_on: readTexts(step['depends_on']),
      step_role: step['step_role'] === 'reviewer' ? 'reviewer' : 'worker',
      reviews: readTexts(step['reviews']),
      run_status: written('run_status'),
      ...(binding ?? NO_DOCUMENT),
    })
  }
  return steps
}
