import {
  dictionary,
  flag,
  id,
  list,
  number,
  object,
  optional,
  readAnyValue,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'
import { parseTimeFromService, formatTimeAgo } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'
import {
  groupStepsByDocument,
  isDocumentComparisonRoutine,
  readDocumentCoverageList,
  type StepGroup,
} from './documentSteps.ts'
import { request } from './request.ts'
import { readObjectOrJson } from './storedJson.ts'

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
  stepsByDocument: readonly StepGroup<RoutineStepEntry>[] | null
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

/** Counts how many steps of a routine have succeeded and how many have failed in their last run. */
export function countStepOutcomes(states: readonly string[]) {
  const countStepsInStates = (...countedStates: string[]) =>
    states.filter((state) => countedStates.includes(state)).length
  return { done: countStepsInStates('done'), failed: countStepsInStates('failed', 'cancelled') }
}

const readPreparation = object({ build_id: textId, name: text, state: text, message: text })

/**
 * A document comparison that the service is still setting up, or couldn't set up. It has no routine
 * yet.
 */
export type RoutinePreparation = Read<typeof readPreparation>

/** The service calls routines "subagents." */
const readRoutineListReply = object({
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

type RoutineListReply = Read<typeof readRoutineListReply>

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
  const reply = readRoutineListReply(answer)
  return {
    routines: reply.subagents.map((routine) => readRoutine(routine, reply)),
    preparations: reply.preparations,
    stats: reply.stats,
  }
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
    stepsByDocument: isDocumentComparisonRoutine(config)
      ? groupStepsByDocument(readDocumentCoverageList(config), stepsWithState)
      : null,
  }
}

export async function deleteRoutine(routine: Routine): Promise<string> {
  const { message } = await request(path`/${routine.id}/delete`, {
    method: 'POST',
    read: object({ message: text }),
    fallbackMessage: (status) => `Delete failed (HTTP ${status})`,
  })
  return message || `Deleted '${routine.name}'.`
}

/**
 * Formats the time since a moment, for example as "5m ago". An invalid time is returned unchanged.
 */
export function formatTimeAgoIfValid(time: string): string {
  const date = parseTimeFromService(time)
  return date ? formatTimeAgo(date) : time
}
