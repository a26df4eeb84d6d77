import type { DocumentCoverage } from '../documentSteps.ts'
import { NO_DOCUMENT, type DocumentBinding } from './documents/binding.ts'
import { parseOutputDestinations, type Outputs } from './destinations/destinations.ts'
import { getDefaultRoutineTrigger, type Trigger } from './schedule/schedule.ts'

/**
 * All settings of a routine that the user can change in the editor. Most of the names are agreed
 * with the service, so their style is mixed. Three fields contain the type of the routine:
 *
 *                            routine_mode   shape              is_conformance_recipe
 *     new, type "auto"       auto           single or multi    false
 *     single step            single         single             false
 *     several steps          multi          multi              false
 *     new comparison         compare        multi              false
 *     existing comparison    multi          multi              true
 */
export interface RoutineEditForm extends Trigger, ComparisonFields {
  visibility: 'personal' | 'team'
  team_audience: 'admins_only' | 'staff_and_admins' | null
  name: string
  slug: string
  description: string
  status: 'draft' | 'active' | 'paused'
  /**
   * The type that the user has selected for a new routine. With "auto", the assistant decides between
   * a single step and several. Existing routines can't change their type, so it's their `shape`.
   */
  routine_mode: 'auto' | 'single' | 'multi' | 'compare'
  /** Whether the routine has a single step or several. */
  shape: 'single' | 'multi'
  /** The document that a single-step routine reviews. */
  document: DocumentBinding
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

/**
 * Settings of a comparison, which is a routine that compares documents. The service calls it
 * "conformance." Other routines have the default values.
 */
interface ComparisonFields {
  // Only for a new comparison:
  compare_docs: readonly ComparedDocument[]
  compare_allowed_tools: readonly string[]
  compare_suggested_tools: readonly string[]
  compare_export_format: string

  // For new and existing comparisons:
  compare_review_depth: 'full' | 'quick'
  compare_user_instructions: string

  // Only for an existing comparison:
  conformance_documents: readonly DocumentCoverage[]
  /** Whether this is an existing comparison. The service has created its steps. */
  is_conformance_recipe: boolean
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

/** An existing routine that can run as a step of another one. */
export interface ReusableRoutine {
  id: number
  name: string
  slug: string
  description: string
}

export const BASE_COMPARE_TOOLS = ['playbook_search_any', 'playbook_list_all', 'web_search']

const DEFAULT_COMPARISON_FIELDS: ComparisonFields = {
  compare_docs: [],
  compare_allowed_tools: BASE_COMPARE_TOOLS,
  compare_suggested_tools: BASE_COMPARE_TOOLS,
  compare_export_format: 'pdf',
  compare_review_depth: 'full',
  compare_user_instructions: '',
  conformance_documents: [],
  is_conformance_recipe: false,
}

/** If `isComparing` is true, the type "Compare documents" is selected. */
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
  ...DEFAULT_COMPARISON_FIELDS,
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
