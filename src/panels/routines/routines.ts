import { createHttpClient, replaceErrorMessage } from '../../lib/http.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import {
  readAnyValue,
  dictionary,
  toObjectOrEmpty,
  flag,
  id,
  list,
  toArrayOrEmpty,
  optional,
  number,
  parseJsonObjectOrNull,
  object,
  text,
  textId,
  type Fields,
  type Read,
} from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { csrfToken } from '../../lib/session.ts'
import { parseTimeFromService, formatTimeAgo } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'

/** A task that the assistant does automatically, as shown in the list. */
export interface Routine {
  id: number
  name: string
  slug: string
  status: string
  trigger_type: string
  /**
   * Where the results are sent in addition to the chat. Only the first destination if there are
   * several, and empty if there is none.
   */
  output_destination: string
  isMultiStep: boolean
  /** The run that is queued or in progress. */
  inFlight: InFlightRun | null
  runs: number
  /** Time of the last run, or empty. */
  lastRun: string
  steps: readonly RoutineStepEntry[]
  /**
   * For document comparisons: the steps, grouped by the document that they read. Null for other
   * routines.
   */
  documents: readonly StepGroup<RoutineStepEntry>[] | null
}

export interface InFlightRun {
  id: number
  isQueued: boolean
  isDry: boolean
}

/** A step of a multi-step routine. Each step is a routine itself. */
export interface RoutineStepEntry {
  id: number
  name: string
  /**
   * Status of the last run, such as "done", "failed" or "cancelled". Empty before the first run.
   */
  state: string
}

const readPreparation = object({ build_id: textId, name: text, state: text, message: text })

/**
 * A document comparison that the service is still setting up, or couldn't set up. It has no routine
 * yet.
 */
export type RoutinePreparation = Read<typeof readPreparation>

const readReply = object({
  subagents: list(
    object({
      id,
      name: text,
      slug: text,
      status: text,
      trigger_type: text,
      output_destination: text,
      has_subroutines: flag,
      /**
       * Settings for the routine's output, either as an object or as JSON. Use `readObjectOrJson`
       * to read them.
       */
      output_config: readAnyValue,
    }),
  ),
  stats: object({
    total: optional(number),
    active: optional(number),
    draft: optional(number),
    paused: optional(number),
    preparing: number,
    setup_failed: number,
  }),
  in_flight_by_routine: dictionary(object({ id, status: text, is_dry_run: flag })),
  run_stats: dictionary(object({ runs: number, last_run: text })),
  step_names_by_parent: dictionary(list(object({ id, name: text }))),
  step_statuses_by_parent: dictionary(dictionary(text)),
  preparations: list(readPreparation),
})

type RoutineListReply = Read<typeof readReply>

export interface RoutineList extends Pick<RoutineListReply, 'preparations' | 'stats'> {
  routines: readonly Routine[]
}

export interface RoutineFilters {
  search: string
  status: string
  trigger: string
  type: string
  sort: { by: string; dir: 'asc' | 'desc' } | null
}

/** Sends all requests about routines. */
export const request = createHttpClient({
  base: '/api/routines',
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `Failed (HTTP ${status})`,
  sendsXhrHeader: true,
})

/** Options for requests that have only succeeded if the response contains `ok: true`. */
export const requireOk = { isSuccess: ({ ok }: Record<string, unknown>) => ok === true }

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
  return request('', { query, signal, read: readRoutineList })
}

export function readRoutineList(answer: unknown): RoutineList {
  const reply = readReply(answer)
  const { subagents, preparations, stats } = reply
  return { routines: subagents.map((routine) => readRoutine(routine, reply)), preparations, stats }
}

function readRoutine(
  routine: RoutineListReply['subagents'][number],
  reply: RoutineListReply,
): Routine {
  const { id: routineId, name, slug, status, trigger_type } = routine
  const run = reply.in_flight_by_routine[routineId]
  const { runs = 0, last_run = '' } = reply.run_stats[routineId] ?? {}
  const states = reply.step_statuses_by_parent[routineId]
  const stepsWithState = (reply.step_names_by_parent[routineId] ?? []).map((step) => ({
    ...step,
    state: states?.[step.id] ?? '',
  }))
  const config = readObjectOrJson(routine.output_config)
  return {
    id: routineId,
    name,
    slug,
    status,
    trigger_type,
    output_destination: routine.output_destination,
    isMultiStep: routine.has_subroutines,
    inFlight: run ? { id: run.id, isQueued: run.status === 'queued', isDry: run.is_dry_run } : null,
    runs,
    lastRun: last_run,
    steps: stepsWithState,
    documents: isDocumentComparisonRoutine(config)
      ? groupStepsByDocument(readDocumentCoverageList(config), stepsWithState)
      : null,
  }
}

/**
 * Reads settings that are stored as an object or as its JSON. Returns an empty object if they are
 * invalid.
 */
export const readObjectOrJson = (value: unknown): Fields =>
  typeof value === 'string' ? (parseJsonObjectOrNull(value) ?? {}) : toObjectOrEmpty(value)

/** Reads a list of texts that may be stored as JSON. */
export function readStringsFromListOrJson(value: unknown): string[] {
  const found =
    typeof value === 'string' ? parseJsonObjectOrNull(`{"all":${value}}`)?.['all'] : value
  return toArrayOrEmpty(found).filter((entry) => typeof entry === 'string')
}

export const isDocumentComparisonRoutine = (config: Fields) =>
  config['routine_type'] === 'document_conformance'

const readDocumentCoverage = object({
  name: text,
  reading_passes: number,
  sections_discovered: number,
})

/**
 * A document that a routine compares with others. It is read in `reading_passes` steps, or in
 * `sections_discovered` steps if `reading_passes` is 0.
 */
export type DocumentCoverage = Read<typeof readDocumentCoverage>

export function readDocumentCoverageList(config: Fields): readonly DocumentCoverage[] {
  const coverage = config['conformance_extraction_coverage']
  return list(readDocumentCoverage)(
    Array.isArray(coverage) ? coverage : readObjectOrJson(coverage)['documents'],
  )
}

export interface StepGroup<Step> {
  name: string
  steps: readonly Step[]
}

/**
 * Groups the steps of a comparison by the document that they read. `documents` determines how many
 * steps belong to each document. Any steps after these are grouped by the document in their names.
 */
export function groupStepsByDocument<Step extends { name: string }>(
  documents: readonly DocumentCoverage[],
  steps: readonly Step[],
): StepGroup<Step>[] {
  const groups: { name: string; steps: Step[] }[] = []
  let nextStepIndex = 0
  for (const { name, reading_passes, sections_discovered } of documents) {
    const count = Math.max(1, reading_passes || sections_discovered)
    const documentSteps = steps.slice(nextStepIndex, nextStepIndex + count)
    if (documentSteps.length > 0) groups.push({ name: name || 'Document', steps: documentSteps })
    nextStepIndex += documentSteps.length
  }
  // If several documents have the same name, the first one gets the remaining steps. It has to come
  // last here, because later entries of a map replace earlier ones.
  const groupsByName = new Map(groups.toReversed().map((group) => [group.name, group]))
  for (const step of steps.slice(nextStepIndex)) {
    // Example: "Extract: Specification.pdf — part 2"
    const [name = ''] = step.name.replace(/^Extract: /, '').split(' — ')
    const group = groupsByName.get(name)
    if (group) group.steps.push(step)
    else {
      const newGroup = { name, steps: [step] }
      groupsByName.set(name, newGroup)
      groups.push(newGroup)
    }
  }
  return groups
}

/** Counts how many steps of a routine have succeeded and how many have failed in their last run. */
export function countStepOutcomes(states: readonly string[]) {
  const countStepsInStates = (...countedStates: string[]) =>
    states.filter((state) => countedStates.includes(state)).length
  return { done: countStepsInStates('done'), failed: countStepsInStates('failed', 'cancelled') }
}

/**
 * Describes how the service reads a document, for example "read in 1 pass" or "read in 3 sections".
 */
export const describeReadingPasses = ({ steps }: StepGroup<unknown>) =>
  steps.length === 1 ? 'read in 1 pass' : `read in ${steps.length} sections`

export const loadRunningRoutineRuns = (signal: AbortSignal) =>
  request('/inflight-status', {
    signal,
    read: object({
      ok: flag,
      /** Changes whenever the list of routines has changed. */
      version_stamp: text,
      in_flight: list(toObjectOrEmpty),
    }),
  })

const once = createIdempotentClient(request)

/**
 * Starts a run or a dry test, and returns a message for the user. `knownRunCount` is the number of
 * runs that the user sees. If an earlier attempt got no response and the number is still the same,
 * this is a retry of that request.
 */
export async function startRoutineRun(
  routineId: number,
  isDryRun: boolean,
  knownRunCount: number | null,
): Promise<string> {
  const form = new URLSearchParams({ ...(isDryRun && { dry_run: '1' }), _token: csrfToken() })
  const { message } = await once.create(path`/${routineId}/test-run`, {
    form,
    identity: [isDryRun, knownRunCount],
    isSuccess: ({ error }) => !error,
    read: object({ message: text }),
  })
  return message || (isDryRun ? 'Dry test queued.' : 'Run queued.')
}

export const cancelRun = (runId: number) =>
  awaitWithErrorPrefix(
    'Could not cancel',
    request(path`/runs/${runId}/cancel`, {
      method: 'POST',
      treats404AsSuccess: true,
      fallbackMessage: (status) => `Cancel failed (HTTP ${status})`,
    }),
  )

/**
 * Waits for `work`. If it fails, throws an error whose message also says what has failed: "Could
 * not cancel: …".
 */
export async function awaitWithErrorPrefix<Answer>(
  prefix: string,
  work: Promise<Answer>,
): Promise<Answer> {
  try {
    return await work
  } catch (failure) {
    throw replaceErrorMessage(failure, `${prefix}: ${getErrorMessage(failure)}`)
  }
}

export const RUN_QUESTION =
  '▶ Run now will queue the routine and fire its output destination when complete. Continue?'
export const CANCEL_QUESTION = 'Stop this run? Usually halts within 5-15 seconds.'

export async function deleteRoutine(routine: Routine): Promise<string> {
  const { message } = await request(path`/${routine.id}/delete`, {
    method: 'POST',
    read: object({ message: text }),
    fallbackMessage: (status) => `Delete failed (HTTP ${status})`,
  })
  return message || `Deleted '${routine.name}'.`
}

/** Deletes or restores a result. Deleted results are only hidden. */
export const setRoutineResultArchived = (memoryId: number, isArchived: boolean) =>
  archiveOrUnarchiveItem(path`/findings/${memoryId}`, isArchived)
export const setRunArchived = (runId: number, isArchived: boolean) =>
  archiveOrUnarchiveItem(path`/runs/${runId}`, isArchived)

function archiveOrUnarchiveItem(address: string, shouldArchive: boolean) {
  const action = shouldArchive ? 'archive' : 'unarchive'
  return request(`${address}/${action}`, {
    method: 'POST',
    ...requireOk,
    fallbackMessage: (status) => `Could not ${action} (HTTP ${status}).`,
  })
}

/**
 * Formats the time since a moment, for example as "5m ago". An invalid time is returned unchanged.
 */
export function formatTimeAgoIfValid(time: string): string {
  const date = parseTimeFromService(time)
  return date ? formatTimeAgo(date) : time
}
