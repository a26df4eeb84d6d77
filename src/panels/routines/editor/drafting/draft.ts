import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import { readObjectOrJson, readStringsFromListOrJson, request } from '../../routines.ts'
import { readRoutineSteps, type RoutineEditForm, type RoutineStep } from '../form.ts'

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
  suggestsSteps: boolean
}

export const NO_DRAFT: DraftingStatus = {
  state: 'idle',
  reason: '',
  alternatives: [],
  suggestsSteps: false,
}

type DraftTexts = Pick<
  RoutineEditForm,
  'name' | 'description' | 'system_prompt' | 'decomposition_prompt' | 'synthesis_prompt'
>

export interface RoutineDraft {
  refusal: Pick<DraftingStatus, 'reason' | 'alternatives'> | null
  texts: Partial<DraftTexts>
  isMulti: boolean
  steps: readonly RoutineStep[]
  tools: readonly string[]
}

const TEXTS = [
  'name',
  'description',
  'system_prompt',
  'decomposition_prompt',
  'synthesis_prompt',
] as const

export async function requestRoutineDraft(form: RoutineEditForm): Promise<RoutineDraft> {
  const { taskDescription, name, routine_mode } = form
  const reply = await request(routine_mode === 'single' ? '/generate' : '/generate-multistep', {
    method: 'POST',
    json: { task_description: taskDescription, existing_name: name || null, routine_mode },
    errorSources: ['error', 'message'],
    isSuccess: (answer) => answer['success'] !== false || readDraftRefusal(answer) !== null,
    fallback: (status) => `Generation failed (HTTP ${status})`,
    unreachable: 'Could not generate prompt — try again or fill the fields manually.',
  })
  return readRoutineDraft(reply)
}

function readRoutineDraft(reply: Readonly<Record<string, unknown>>): RoutineDraft {
  const parent = readObjectOrJson(reply['parent'])
  const { allowed_tools, suggested_tools } = reply
  const texts = TEXTS.flatMap((name) => {
    const text = [parent[name], reply[name]].find((found) => typeof found === 'string' && found)
    return text ? [[name, text]] : []
  })
  return {
    refusal: readDraftRefusal(reply),
    texts: Object.fromEntries(texts) as Partial<DraftTexts>,
    isMulti: reply['shape'] === 'multi',
    steps: readRoutineSteps(reply['steps']),
    tools: readStringsFromListOrJson(
      Array.isArray(allowed_tools) ? allowed_tools : suggested_tools,
    ),
  }
}

function readDraftRefusal(reply: Readonly<Record<string, unknown>>): RoutineDraft['refusal'] {
  const { invalid, valid, error_code, reason, error, alternatives } = reply
  if (invalid !== true && valid !== false && error_code !== 'invalid_task') return null
  const explanation = [reason, error].find((text) => typeof text === 'string' && text)
  return {
    reason:
      typeof explanation === 'string' ? explanation : "This task can't be set up as a routine.",
    alternatives: (Array.isArray(alternatives) ? alternatives : [])
      .map((entry) => readObjectOrJson(entry)['label'])
      .filter((label) => typeof label === 'string'),
  }
}

/**
 * Returns the fields of the routine's form that the assistant's draft changes. All other fields
 * keep their values.
 */
export function getFormFieldsFromDraft(
  { texts, isMulti, steps, tools }: RoutineDraft,
  { allowedTools }: RoutineEditForm,
): Partial<RoutineEditForm> {
  return {
    ...texts,
    ...(isMulti && { shape: 'multi' }),
    ...(steps.length > 0 && { steps }),
    allowedTools: [...new Set([...allowedTools, ...tools])],
    suggestedTools: tools,
  }
}

/** The values that the user needs to revert the assistant's drafts. */
export interface RevertibleValues {
  /** Values that the drafts have put into the form. */
  drafted: Partial<RoutineEditForm>
  /** The user's own values that the drafts have replaced. */
  replaced: Partial<RoutineEditForm>
}

const getFieldNames = (part: Partial<RoutineEditForm>) =>
  Object.keys(part) as (keyof RoutineEditForm)[]

const pickFields = (form: Partial<RoutineEditForm>, names: readonly (keyof RoutineEditForm)[]) =>
  Object.fromEntries(names.map((name) => [name, form[name]])) as Partial<RoutineEditForm>

/**
 * Adds another draft by the assistant, so that the user can revert all drafts at once. Values that
 * the user has edited since the previous draft count as their own.
 */
export function addDraftToRevertibleValues(
  previousValues: RevertibleValues | null,
  currentForm: RoutineEditForm,
  newDraftFields: Partial<RoutineEditForm>,
): RevertibleValues {
  const { drafted, replaced } = previousValues ?? { drafted: {}, replaced: {} }
  const fieldsWithOwnValues = getFieldNames(newDraftFields).filter(
    (name) => !(name in drafted) || !sameJsonContent(drafted[name], currentForm[name]),
  )
  return {
    drafted: { ...drafted, ...newDraftFields },
    replaced: { ...replaced, ...pickFields(currentForm, fieldsWithOwnValues) },
  }
}

/**
 * Returns the values to restore when the user reverts the assistant's drafts. Fields that the user
 * has edited since the last draft stay as they are, except for the instructions and steps.
 */
export function getValuesToRevertDrafts(
  { drafted, replaced }: RevertibleValues,
  currentForm: RoutineEditForm,
): Partial<RoutineEditForm> {
  const names = getFieldNames(replaced).filter(
    (name) =>
      name === 'system_prompt' ||
      (name === 'steps' && replaced.steps?.length) ||
      sameJsonContent(drafted[name], currentForm[name]),
  )
  // If the steps from the draft are kept, also keep the type of the routine, because only a
  // multi-step routine can have them.
  const keepsSteps = drafted.steps !== undefined && !names.includes('steps')
  return pickFields(replaced, keepsSteps ? names.filter((name) => name !== 'shape') : names)
}
