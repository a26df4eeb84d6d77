import { createClient, reworded } from '../../lib/http.ts'
import { messageOf } from '../../lib/messageOf.ts'
import { createOnce } from '../../lib/retryIds.ts'
import { parseServiceTime, timeAgo } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'

/** A standing assignment, as the list shows it. */
export interface Routine {
  id: number
  name: string
  slug: string
  status: string
  trigger_type: string
  /** Where its results go first, beside the chat. */
  output_destination: string | null
  isMultiStep: boolean
  /** What is queued or running now. */
  inFlight: InFlightRun | null
  runs: number
  lastRun: string | null
  steps: readonly RoutineStepEntry[]
  /** Steps that read documents, by their document; null for an ordinary routine. */
  documents: readonly StepGroup<RoutineStepEntry>[] | null
}

export interface InFlightRun {
  id: number
  isQueued: boolean
  isDry: boolean
}

/** A step is a routine of its own. */
export interface RoutineStepEntry {
  id: number
  name: string
  /** "done", "failed", "cancelled", or how far it is; null before its first run. */
  state: string | null
}

/** A comparison that the service is still making into a routine. */
export interface RoutinePreparation {
  build_id: string
  name: string
  state: string
  message?: string | null
}

export interface RoutineList {
  routines: readonly Routine[]
  preparations: readonly RoutinePreparation[]
  stats: Record<'total' | 'active' | 'draft' | 'paused' | 'preparing' | 'setup_failed', number>
}

export interface RoutineFilters {
  search: string
  status: string
  trigger: string
  type: string
  sort: { by: string; dir: 'asc' | 'desc' } | null
}

type ById<Value> = Record<string, Value | undefined>

interface RoutineListReply {
  subagents?: (Partial<Routine> & {
    id: number
    has_subroutines?: unknown
    output_config?: unknown
  })[]
  stats?: Partial<RoutineList['stats']>
  in_flight_by_routine?: ById<{ id: number; status?: string; is_dry_run?: unknown }>
  run_stats?: ById<{ runs?: number; last_run?: string | null }>
  step_names_by_parent?: ById<{ id: number; name?: string }[]>
  step_statuses_by_parent?: ById<ById<string>>
  preparations?: RoutinePreparation[]
}

/** For all that routines ask of the service. */
export const request = createClient({
  base: '/api/routines',
  errors: ['error'],
  fallback: (status) => `Failed (HTTP ${status})`,
  xhr: true,
})

/** For writes that only count when the answer says so. */
export const confirmed = { accept: ({ ok }: Record<string, unknown>) => ok === true }

export async function loadRoutines(filters: RoutineFilters, signal: AbortSignal) {
  const { search, status, trigger, type, sort } = filters
  const query = {
    search: search.trim() || null,
    status: status || null,
    trigger_type: trigger || null,
    type: type || null,
    sort: sort?.by,
    dir: sort?.dir,
  }
  return readRoutines(await request<RoutineListReply>('', { query, signal }))
}

export function readRoutines(reply: RoutineListReply): RoutineList {
  const { subagents = [], preparations = [], stats = {} } = reply
  return {
    routines: subagents.map((routine) => readRoutine(routine, reply)),
    preparations,
    stats: { total: 0, active: 0, draft: 0, paused: 0, preparing: 0, setup_failed: 0, ...stats },
  }
}

function readRoutine(
  routine: NonNullable<RoutineListReply['subagents']>[number],
  reply: RoutineListReply,
): Routine {
  const { id, name = '', slug = '', status = '', trigger_type = '' } = routine
  const run = reply.in_flight_by_routine?.[id]
  const { runs = 0, last_run } = reply.run_stats?.[id] ?? {}
  const states = reply.step_statuses_by_parent?.[id]
  const steps = (reply.step_names_by_parent?.[id] ?? []).map((step) => ({
    id: step.id,
    name: step.name ?? '',
    state: states?.[step.id] ?? null,
  }))
  const config = readObject(routine.output_config)
  return {
    id,
    name,
    slug,
    status,
    trigger_type,
    output_destination: routine.output_destination || null,
    isMultiStep: hasSteps(routine),
    inFlight: run
      ? { id: run.id, isQueued: run.status === 'queued', isDry: Number(run.is_dry_run) === 1 }
      : null,
    runs,
    lastRun: last_run || null,
    steps,
    documents: isComparison(config) ? groupByDocument(readCoverage(config), steps) : null,
  }
}

export const hasSteps = ({ has_subroutines }: { has_subroutines?: unknown }) =>
  Number(has_subroutines) === 1

/** Settings come as an object or as its JSON; what can't be read counts as none. */
export function readObject(value: unknown): Readonly<Record<string, unknown>> {
  const object = readJson(value)
  return typeof object === 'object' && object !== null && !Array.isArray(object)
    ? (object as Record<string, unknown>)
    : {}
}

/** The texts of a list, which may come as its JSON. */
export function readTexts(value: unknown): string[] {
  const list = readJson(value)
  return Array.isArray(list) ? list.filter((entry) => typeof entry === 'string') : []
}

function readJson(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return JSON.parse(value)
  } catch {
    return undefined
  }
}

export const isComparison = (config: Readonly<Record<string, unknown>>) =>
  config['routine_type'] === 'document_conformance'

/** How many of a comparison's steps read each of its documents. */
export interface ReadDocument {
  name?: string | null
  reading_passes?: number | null
  sections_discovered?: number | null
}

export function readCoverage(config: Readonly<Record<string, unknown>>): readonly ReadDocument[] {
  const coverage = config['conformance_extraction_coverage']
  const list = Array.isArray(coverage) ? coverage : readObject(coverage)['documents']
  return Array.isArray(list) ? (list as ReadDocument[]) : []
}

export interface StepGroup<Step> {
  name: string
  steps: readonly Step[]
}

/** The steps of a comparison by the document that they read. Those left over go by their names. */
export function groupByDocument<Step extends { name: string }>(
  documents: readonly ReadDocument[],
  steps: readonly Step[],
): StepGroup<Step>[] {
  const groups: { name: string; steps: Step[] }[] = []
  let next = 0
  for (const { name, reading_passes, sections_discovered } of documents) {
    const count = Math.max(1, Number(reading_passes) || Number(sections_discovered) || 1)
    const own = steps.slice(next, next + count)
    if (own.length > 0) groups.push({ name: name || 'Document', steps: own })
    next += own.length
  }
  const byName = new Map(groups.toReversed().map((group) => [group.name, group]))
  for (const step of steps.slice(next)) {
    const [name = ''] = step.name.replace(/^Extract: /, '').split(' — ')
    const known = byName.get(name)
    if (known) known.steps.push(step)
    else {
      const group = { name, steps: [step] }
      byName.set(name, group)
      groups.push(group)
    }
  }
  return groups
}

/** What has become of steps in their last run. */
export function countStepOutcomes(states: readonly (string | null | undefined)[]) {
  const count = (...wanted: string[]) =>
    states.filter((state) => state && wanted.includes(state)).length
  return { done: count('done'), failed: count('failed', 'cancelled') }
}

/** "read in 1 pass", "read in 3 sections" */
export const readingOf = ({ steps }: StepGroup<unknown>) =>
  steps.length === 1 ? 'read in 1 pass' : `read in ${steps.length} sections`

interface InFlightStatus {
  ok?: boolean
  /** Another one means that the list has changed. */
  version_stamp?: unknown
  in_flight?: unknown[]
}

export const loadInFlight = (signal: AbortSignal) =>
  request<InFlightStatus>('/inflight-status', { signal })

const once = createOnce(request)

/** A dry test delivers nothing. Tells what the service says about it. */
export async function startRun(id: number, isDry: boolean): Promise<string> {
  const { message } = await once<{ message?: string }>(path`/${id}/test-run`, {
    json: { dry_run: isDry },
    accept: ({ error }) => !error,
  })
  return message || (isDry ? 'Dry test queued.' : 'Run queued.')
}

export const cancelRun = (runId: number) =>
  explaining(
    'Could not cancel',
    request(path`/runs/${runId}/cancel`, {
      method: 'POST',
      goneIsDone: true,
      fallback: (status) => `Cancel failed (HTTP ${status})`,
    }),
  )

/** Says before the reason what couldn't be done. */
export async function explaining<Answer>(words: string, work: Promise<Answer>): Promise<Answer> {
  try {
    return await work
  } catch (failure) {
    throw reworded(failure, `${words}: ${messageOf(failure)}`)
  }
}

export const RUN_QUESTION =
  '▶ Run now will queue the routine and fire its output destination when complete. Continue?'
export const CANCEL_QUESTION = 'Stop this run? Usually halts within 5-15 seconds.'

export async function deleteRoutine({ id, name }: Routine): Promise<string> {
  const { message } = await request<{ message?: string }>(path`/${id}/delete`, {
    method: 'POST',
    fallback: (status) => `Delete failed (HTTP ${status})`,
  })
  return message || `Deleted '${name}'.`
}

/** Deletes a result, which hides it, or brings it back. */
export const setResultDeleted = (memoryId: number, isDeleted: boolean) =>
  setDeleted(path`/findings/${memoryId}`, isDeleted)
export const setRunDeleted = (runId: number, isDeleted: boolean) =>
  setDeleted(path`/runs/${runId}`, isDeleted)

function setDeleted(address: string, isDeleted: boolean) {
  const action = isDeleted ? 'archive' : 'unarchive'
  return request(`${address}/${action}`, {
    method: 'POST',
    ...confirmed,
    fallback: (status) => `Could not ${action} (HTTP ${status}).`,
  })
}

/** "5m ago"; a time that can't be read stands as it came. */
export function ageOf(time: string): string {
  const date = parseServiceTime(time)
  return date ? timeAgo(date) : time
}
