import {
  flag,
  id,
  isObjectWithFields,
  list,
  object,
  oneOf,
  optional,
  readAnyValue,
  text,
  toObjectOrEmpty,
  toTextOrEmpty,
  type Fields,
  type Read,
} from '../../../lib/read.ts'
import { isDocumentComparisonRoutine, readDocumentCoverageList } from '../documentSteps.ts'
import { request } from '../request.ts'
import { readObjectOrJson, readStringsFromListOrJson } from '../storedJson.ts'
import { parseOutputDestinations } from './destinations/destinations.ts'
import { NO_DOCUMENT, parseDocumentBinding, stripDocumentBinding } from './documents/binding.ts'
import { getDefaultRoutineForm, type RoutineEditorData, type RoutineEditForm } from './form.ts'
import { readRoutineTrigger } from './schedule/schedule.ts'
import { readRoutineSteps } from './steps/readRoutineSteps.ts'
import { normalizeLegacyToolKeys, normalizeAndExpandToolKeys } from './tools/toolKeys.ts'

const readReply = object({
  /** The routine, which the service calls "subagent." Missing if the form is for a new one. */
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
  const { subagent: storedFields } = reply
  return {
    form: storedFields
      ? readRoutineForm(storedFields, reply)
      : getPrefilledRoutineForm(reply, isComparing),
    editorData: {
      created_at: toTextOrEmpty(storedFields?.['created_at']) || null,
      last_run_at: toTextOrEmpty(storedFields?.['last_run_at']) || null,
      isAdmin: reply.role === 'admin' || reply.role === 'super_admin',
      integrations: reply.user_integrations,
      standalone: reply.existing_standalone_routines,
      slackChannels: reply.slack_channels,
      jiraProjects: reply.jira_projects,
    },
  }
}

const getPrefilledRoutineForm = (reply: EditFormReply, isComparing: boolean): RoutineEditForm => ({
  ...getDefaultRoutineForm(isComparing),
  taskDescription: reply.prefill_task,
  output: parseOutputDestinations([], {}, reply.user_email),
})

const readStoredRoutine = object({
  visibility: oneOf('personal', 'team'),
  team_audience: optional(oneOf('admins_only', 'staff_and_admins')),
  name: toTextOrEmpty,
  slug: toTextOrEmpty,
  description: toTextOrEmpty,
  status: oneOf('draft', 'active', 'paused'),
  has_subroutines: flag,
  trigger_config: readObjectOrJson,
  user_task_description: toTextOrEmpty,
  system_prompt: toTextOrEmpty,
  decomposition_prompt: toTextOrEmpty,
  synthesis_prompt: toTextOrEmpty,
  parent_max_iterations: (value: unknown) => Number(value) || 3,
  allowed_tools: readStringsFromListOrJson,
  /** Settings of the destinations and, for a comparison of documents, of the comparison. */
  output_config: readObjectOrJson,
  output_destinations: readStringsFromListOrJson,
  /** Used if the routine has no `output_destinations`. */
  output_destination: toTextOrEmpty,
})

/**
 * Reads the form of an existing routine. `storedFields` are the fields of the routine itself. `reply`
 * also contains its steps and models.
 */
function readRoutineForm(storedFields: Fields, reply: EditFormReply): RoutineEditForm {
  const routine = readStoredRoutine(storedFields)
  const { output_config: config, output_destinations: destinations } = routine
  // The service calls steps "subroutines."
  const shape = routine.has_subroutines ? 'multi' : 'single'
  return {
    ...getDefaultRoutineForm(),
    ...readRoutineTrigger(storedFields, routine.trigger_config),
    preferred_model: reply.resolved_preferred_model,
    fallback_model: reply.resolved_fallback_model,
    planner_model: reply.resolved_planner_model,
    visibility: routine.visibility,
    team_audience: routine.team_audience,
    name: routine.name,
    slug: routine.slug,
    description: routine.description,
    status: routine.status,
    shape,
    // Existing routines can't change their type.
    routine_mode: shape,
    document: parseDocumentBinding(routine.system_prompt) ?? NO_DOCUMENT,
    compare_review_depth: config['review_depth'] === 'quick' ? 'quick' : 'full',
    compare_user_instructions: toTextOrEmpty(config['user_instructions']),
    conformance_documents: readDocumentCoverageList(config),
    is_conformance_recipe: isDocumentComparisonRoutine(config),
    taskDescription: routine.user_task_description,
    system_prompt: stripDocumentBinding(routine.system_prompt),
    decomposition_prompt: routine.decomposition_prompt,
    synthesis_prompt: routine.synthesis_prompt,
    parent_max_iterations: routine.parent_max_iterations,
    steps:
      shape === 'multi' ? readRoutineSteps(reply.existing_step_data, normalizeLegacyToolKeys) : [],
    allowedTools: normalizeAndExpandToolKeys(routine.allowed_tools),
    output: parseOutputDestinations(
      destinations.length > 0 ? destinations : [routine.output_destination || 'chat'],
      config,
      reply.user_email,
    ),
  }
}
