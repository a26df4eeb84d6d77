import { request } from '../../request.ts'
import { readObjectOrJson, readStringsFromListOrJson } from '../../storedJson.ts'
import type { RoutineEditForm, RoutineStep } from '../form.ts'
import { readRoutineSteps } from '../steps/readRoutineSteps.ts'

/** State of the draft that the assistant generates from the task description. */
export interface DraftingStatus {
  state: 'idle' | 'generating' | 'generated' | 'failed'
  /**
   * Explains why the request has failed, or why the assistant can't set up this task. Set if `state`
   * is `failed`.
   */
  reason: string
  alternatives: readonly string[]
  /**
   * Whether to suggest a routine with several steps. True if the draft has several steps, and the
   * routine type is “Auto”.
   */
  suggestsMultiStep: boolean
}

export const NO_DRAFT: DraftingStatus = {
  state: 'idle',
  reason: '',
  alternatives: [],
  suggestsMultiStep: false,
}

/** The texts that a draft can contain. Their names are the same in the response and in the form. */
const TEXT_NAMES = [
  'name',
  'description',
  'system_prompt',
  'decomposition_prompt',
  'synthesis_prompt',
] as const

type DraftTexts = Partial<Pick<RoutineEditForm, (typeof TEXT_NAMES)[number]>>

export interface RoutineDraft {
  /** Why the assistant can't set up the task, with other tasks that it suggests instead. */
  refusal: Pick<DraftingStatus, 'reason' | 'alternatives'> | null
  texts: DraftTexts
  isMultiStep: boolean
  steps: readonly RoutineStep[]
  tools: readonly string[]
}

export async function requestRoutineDraft(form: RoutineEditForm): Promise<RoutineDraft> {
  const { taskDescription, name, routine_mode } = form
  const reply = await request(routine_mode === 'single' ? '/generate' : '/generate-multistep', {
    method: 'POST',
    json: { task_description: taskDescription, existing_name: name || null, routine_mode },
    errorMessageSources: ['error', 'message'],
    isSuccess: (answer) => answer['success'] !== false || readDraftRefusal(answer) !== null,
    fallbackMessage: (status) => `Generation failed (HTTP ${status})`,
    unreachable: 'Could not generate prompt — try again or fill the fields manually.',
  })
  return readRoutineDraft(reply)
}

function readRoutineDraft(reply: Readonly<Record<string, unknown>>): RoutineDraft {
  const { allowed_tools, suggested_tools } = reply
  return {
    refusal: readDraftRefusal(reply),
    texts: readDraftTexts(reply),
    isMultiStep: reply['shape'] === 'multi',
    steps: readRoutineSteps(reply['steps']),
    tools: readStringsFromListOrJson(
      Array.isArray(allowed_tools) ? allowed_tools : suggested_tools,
    ),
  }
}

function readDraftTexts(reply: Readonly<Record<string, unknown>>): DraftTexts {
  // If the draft has several steps, `parent` contains the texts of the routine itself.
  const parent = readObjectOrJson(reply['parent'])
  const texts: DraftTexts = {}
  for (const name of TEXT_NAMES) {
    const text = findText(parent[name], reply[name])
    if (text) texts[name] = text
  }
  return texts
}

function readDraftRefusal(reply: Readonly<Record<string, unknown>>): RoutineDraft['refusal'] {
  const { invalid, valid, error_code, reason, error, alternatives } = reply
  // Each of these three fields can mark a refusal.
  const isRefused = invalid === true || valid === false || error_code === 'invalid_task'
  if (!isRefused) return null
  return {
    reason: findText(reason, error) ?? "This task can't be set up as a routine.",
    alternatives: (Array.isArray(alternatives) ? alternatives : [])
      .map((entry) => readObjectOrJson(entry)['label'])
      .filter((label) => typeof label === 'string'),
  }
}

/** Returns the first value that is a text and not empty. */
const findText = (...values: unknown[]) =>
  values.find((value): value is string => typeof value === 'string' && value !== '')

/**
 * Returns the fields of the routine's form that the assistant's draft changes. All other fields
 * keep their values.
 */
export function getFormFieldsFromDraft(
  { texts, isMultiStep, steps, tools }: RoutineDraft,
  { allowedTools }: RoutineEditForm,
): Partial<RoutineEditForm> {
  return {
    ...texts,
    ...(isMultiStep && { shape: 'multi' }),
    ...(steps.length > 0 && { steps }),
    allowedTools: [...new Set([...allowedTools, ...tools])],
    suggestedTools: tools,
  }
}
