import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import { readObject, readTexts, request } from '../../routines.ts'
import { readSteps, type RoutineEditForm, type RoutineStep } from '../form.ts'

/** How far the assistant is with what it makes of a description. */
export interface Drafting {
  state: 'idle' | 'generating' | 'generated' | 'invalid'
  /** Why it can't be done. */
  reason: string
  alternatives: readonly string[]
  /** The assistant has proposed steps where it was free to choose. */
  suggestsSteps: boolean
}

export const NO_DRAFT: Drafting = {
  state: 'idle',
  reason: '',
  alternatives: [],
  suggestsSteps: false,
}

type Texts = Pick<
  RoutineEditForm,
  'name' | 'description' | 'system_prompt' | 'decomposition_prompt' | 'synthesis_prompt'
>

export interface RoutineDraft {
  refusal: Pick<Drafting, 'reason' | 'alternatives'> | null
  texts: Partial<Texts>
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

export async function draftRoutine(form: RoutineEditForm): Promise<RoutineDraft> {
  const { taskDescription, name, routine_mode } = form
  const reply = await request(routine_mode === 'single' ? '/generate' : '/generate-multistep', {
    method: 'POST',
    json: { task_description: taskDescription, existing_name: name || null, routine_mode },
    errors: ['error', 'message'],
    accept: (answer) => answer['success'] !== false || refusalIn(answer) !== null,
    fallback: (status) => `Generation failed (HTTP ${status})`,
    unreachable: 'Could not generate prompt — try again or fill the fields manually.',
  })
  return readDraft(reply)
}

function readDraft(reply: Readonly<Record<string, unknown>>): RoutineDraft {
  const parent = readObject(reply['parent'])
  const { allowed_tools, suggested_tools } = reply
  const texts = TEXTS.flatMap((name) => {
    const text = [parent[name], reply[name]].find((found) => typeof found === 'string' && found)
    return text ? [[name, text]] : []
  })
  return {
    refusal: refusalIn(reply),
    texts: Object.fromEntries(texts) as Partial<Texts>,
    isMulti: reply['shape'] === 'multi',
    steps: readSteps(reply['steps']),
    tools: readTexts(Array.isArray(allowed_tools) ? allowed_tools : suggested_tools),
  }
}

function refusalIn(reply: Readonly<Record<string, unknown>>): RoutineDraft['refusal'] {
  const { invalid, valid, error_code, reason, error, alternatives } = reply
  if (invalid !== true && valid !== false && error_code !== 'invalid_task') return null
  const why = [reason, error].find((text) => typeof text === 'string' && text)
  return {
    reason: typeof why === 'string' ? why : "This task can't be set up as a routine.",
    alternatives: (Array.isArray(alternatives) ? alternatives : [])
      .map((entry) => readObject(entry)['label'])
      .filter((label) => typeof label === 'string'),
  }
}

/** What a draft puts into the form; what it says nothing about stays. */
export function fieldsOfDraft(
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

/** What drafts have put into the form, and what the user had there before. */
export type Drafted = Record<'now' | 'own', Partial<RoutineEditForm>>

const namesOf = (part: Partial<RoutineEditForm>) => Object.keys(part) as (keyof RoutineEditForm)[]

const only = (form: Partial<RoutineEditForm>, names: readonly (keyof RoutineEditForm)[]) =>
  Object.fromEntries(names.map((name) => [name, form[name]])) as Partial<RoutineEditForm>

/** What was typed since the last draft is the user's own, too. */
export function addDraft(
  drafted: Drafted | null,
  typed: RoutineEditForm,
  fields: Partial<RoutineEditForm>,
): Drafted {
  const { now, own } = drafted ?? { now: {}, own: {} }
  const typedSince = namesOf(fields).filter(
    (name) => !(name in now) || !sameJsonContent(now[name], typed[name]),
  )
  return { now: { ...now, ...fields }, own: { ...own, ...only(typed, typedSince) } }
}

/** What stood there before the drafts. Names and choices that were changed since stay. */
export function withoutDrafts(
  { now, own }: Drafted,
  typed: RoutineEditForm,
): Partial<RoutineEditForm> {
  const names = namesOf(own).filter(
    (name) =>
      name === 'system_prompt' ||
      (name === 'steps' && own.steps?.length) ||
      sameJsonContent(now[name], typed[name]),
  )
  // Steps that stay are those of a routine with several.
  const keepsSteps = now.steps !== undefined && !names.includes('steps')
  return only(own, keepsSteps ? names.filter((name) => name !== 'shape') : names)
}
