/*
 * Keeps the routines and their runs in two tables, and offers endpoints and functions to list,
 * start, cancel and delete them. Starting a routine adds a queued run and schedules jobs that move
 * it to running and then to success. Each of these moves first checks the current status, so a
 * cancelled run stays cancelled. Comparison routines get their result from a function that is set
 * through `provideComparison`, and the others from the samples. The order of the setup matters:
 * files come first, then routines, then the runs that refer to both.
 */
import { dateTimeFromNow } from '../../company/dates.ts'
import { matchesFilter, matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import files from '../files/files.ts'
import dashboard from '../home/dashboard.ts'
import { summarizeDocumentComparison, type Row } from './conformance.ts'
import { SAMPLE_COMPARISONS, SAMPLE_ROUTINES, SAMPLE_RUNS, getSampleRunResult } from './sample.ts'

/**
 * A row of the table of routines. The table also holds routines that only serve as steps and those
 * marked as deleted, so code that lists routines for users has to leave these out, as
 * `getVisibleRoutines` does.
 */
export interface Routine {
  id: number
  name: string
  /**
   * Short name of the routine. In the chat, "/storm-watch" starts the routine with the name
   * "storm-watch".
   */
  slug: string
  description: string
  status: 'active' | 'draft' | 'paused' | 'archived'
  /**
   * A personal routine is visible to its owner and to super admins, a team routine to everyone.
   */
  visibility: 'personal' | 'team'
  team_audience: 'admins_only' | 'staff_and_admins' | null
  trigger_type: 'chat' | 'schedule' | 'manual'
  trigger_cron: string | null
  trigger_config: Record<string, unknown>
  trigger_aliases: string
  output_destination: string | null
  output_destinations: string[]
  /**
   * Settings whose keys depend on the kind of routine. If `routine_type` is
   * "document_conformance", the routine compares the files in `documents`.
   */
  output_config: Record<string, unknown>
  /**
   * Derived from `steps` whenever the routine is saved, so a value set by a caller is overwritten.
   */
  has_subroutines: 0 | 1
  user_task_description: string
  system_prompt: string
  decomposition_prompt: string
  synthesis_prompt: string
  parent_max_iterations: number
  allowed_tools: string[]
  preferred_model: string | null
  fallback_model: string | null
  planner_model: string | null
  owner_id: number
  created_at: string
  /**
   * Sorted as text, so it needs a format in which text order is time order, like that of
   * `toISOString`.
   */
  updated_at: string
  /** The steps of the routine, in order. Each step is done by another routine. */
  steps: Step[]
  /**
   * Whether the routine was created as a step of another one. If so, it isn't listed separately.
   */
  is_step: boolean
  /** When the routine was deleted, or null. The results of a deleted routine are kept. */
  deleted_at: string | null
}

export interface Step {
  /**
   * The routine that does the work. It may no longer exist, so readers use `find` and skip the
   * step if there is none.
   */
  routine_id: number
  task_key: string
  /**
   * Whether the step runs a routine that already existed on its own. That routine isn't changed or
   * deleted together with this step.
   */
  is_reused: boolean
  step_role: 'worker' | 'reviewer'
  depends_on: string[]
  reviews: string[]
}

export interface RoutineRun {
  id: number
  routine_id: number
  /**
   * A run that is queued or running can still be cancelled. All other statuses count as ended.
   */
  status:
    | 'queued'
    | 'running'
    | 'planning_complete'
    | 'success'
    | 'failure'
    | 'cancelled'
    | 'aborted_cost'
    | 'aborted_time'
    | 'aborted_iterations'
  is_dry_run: 0 | 1
  trigger: 'manual' | 'schedule'
  started_at: string
  /**
   * Stays 0 for a newly started run until it succeeds.
   */
  elapsed_ms: number
  significance: 'major' | 'minor' | 'routine'
  title: string | null
  summary: string | null
  /** The report that the run has created, in Markdown. */
  output: string | null
  error_message: string | null
  /** Id of the report in the assistant's memory. */
  memory_id: number | null
  /**
   * When the result was archived, or null. This is independent of `deleted_at`, which archives the
   * run in the history of its routine.
   */
  result_deleted_at: string | null
  deleted_at: string | null
  fallback_chain: { model: string; status: string; error?: string }[]
  comparison: Comparison | null
}

/**
 * The documents that a run has compared, and the state of the copy in which the deviations between
 * them are marked.
 */
export interface Comparison {
  /**
   * The direction "output" is for the document being checked, and "input" for those it is compared
   * with.
   */
  documents: { file: number; direction: 'input' | 'output' }[]
  rows: Row[]
  clouds: '' | 'processing' | 'completed' | 'failed'
  /** Number of passages that are marked in the copy of the document. */
  clouded: number
  cloudedFile: number | null
}

/** A document comparison whose routine is still being created. */
export interface Setup {
  build_id: string
  name: string
  /**
   * The list of routines counts "failed" separately and takes any other value as still preparing.
   */
  state: string
  message: string | null
}

/**
 * Statuses of runs that haven't ended. A new status for unfinished work has to be added here, or
 * its runs can't be cancelled and are missing from the list of runs in progress.
 */
export const IN_FLIGHT = new Set(['queued', 'running'])

/**
 * Endpoints for routines, which are recurring tasks for the assistant, and for the results of their
 * runs.
 */
export default function routines(world: World) {
  const currentSession = world.use(session)
  const storedFiles = world.use(files)
  // Counts the saves of both tables, and is sent to the app as a version stamp.
  let changes = 0
  // This function and the next two do nothing useful until `provideSetups` and `provideComparison`
  // replace them. They are read at the time of each call, so they can be set after the endpoints
  // are registered. Until then, a comparison has no rows.
  let getSetups = (): Setup[] => []
  let compareFiles = async (_documents: Comparison['documents']): Promise<Row[]> => []
  let onCompared: (run: number) => void = () => {}
  const table = world.table<Routine>({
    item: 'routine',
    blank: createDefaultRoutineFields,
    save(routine) {
      changes++
      // Computed here so that the flag can't contradict the steps. Deleting a routine empties its
      // steps, for example, which sets the flag back to 0.
      return { ...routine, has_subroutines: routine.steps.length > 0 ? 1 : 0 }
    },
  })
  const runs = world.table<RoutineRun>({
    item: 'run',
    // A function, so that each run gets its own start time.
    blank: () => ({ ...NEW_RUN, started_at: new Date().toISOString() }),
    save(run) {
      changes++
      return run
    },
  })

  for (const { steps = [], ...sample } of SAMPLE_ROUTINES) {
    // The steps are added before their parent, because the parent stores their ids. A reviewer
    // step reviews exactly what it depends on, and a worker reviews nothing.
    const made = steps.map(({ task_key, step_role = 'worker', depends_on = [], ...step }) => ({
      routine_id: table.add({ status: 'active', ...step, is_step: true }).id,
      task_key,
      is_reused: false,
      step_role,
      depends_on,
      reviews: step_role === 'reviewer' ? depends_on : [],
    }))
    table.add({ ...sample, steps: made })
  }
  const findRoutineBySlug = (slug: string) => table.all().find((routine) => routine.slug === slug)
  const addSampleRun = ({ routine, ...run }: (typeof SAMPLE_RUNS)[number]) => {
    const routine_id = findRoutineBySlug(routine)?.id
    if (!routine_id) return
    // Only a run with output gets a memory id, which is what places it among the results. A sample
    // run that failed without output appears just in the run history.
    const memory_id = run.output ? world.nextId() : null
    // A sample can override the duration and the trigger, but not the two ids, because they come
    // after the spread.
    runs.add({ elapsed_ms: 42_300, trigger: 'schedule', ...run, routine_id, memory_id })
  }
  SAMPLE_RUNS.forEach(addSampleRun)
  for (const { inputs, outputs = [], rows = [], ...run } of SAMPLE_COMPARISONS) {
    // Finds the documents by file name among the stored files. A name without a match adds no
    // document.
    const findComparisonDocuments = (names: string[], direction: 'input' | 'output') =>
      storedFiles
        .all()
        .filter(({ content }) => names.includes(content.name))
        .map(({ id }) => ({ file: id, direction }))
    const documents = [
      ...findComparisonDocuments(inputs, 'input'),
      ...findComparisonDocuments(outputs, 'output'),
    ]
    addSampleRun({ ...run, comparison: { ...NO_CLOUDS, documents, rows } })
  }

  /**
   * Returns whether the signed-in user can see a routine. Users can see their own routines, and
   * those of the team.
   */
  const isRoutineVisible = ({ owner_id, visibility }: Routine) =>
    owner_id === currentSession.user.id ||
    visibility === 'team' ||
    currentSession.role === 'super_admin'
  // Latest update first. The list of routines keeps this order unless the query asks for another
  // one.
  const getVisibleRoutines = () =>
    table
      .all()
      .filter((routine) => !routine.is_step && !routine.deleted_at && isRoutineVisible(routine))
      .toSorted((a, b) => b.updated_at.localeCompare(a.updated_at))
  // Newest first, and callers rely on this by taking index 0 as the last run. Archived runs are
  // included, so callers have to leave them out where needed.
  const getRuns = (routineId: number) =>
    runs
      .all()
      .filter((run) => run.routine_id === routineId)
      .toSorted((a, b) => b.started_at.localeCompare(a.started_at))
  const getRunningRuns = () => runs.all().filter(({ status }) => IN_FLIGHT.has(status))
  const getRoutine = (id: unknown) => {
    const routine = table.get(id)
    // Visibility is checked before deletion. Otherwise, the message below would reveal the name of
    // a deleted routine to a user who can't see it.
    if (!isRoutineVisible(routine)) throw refuse(404, 'This routine no longer exists.')
    if (routine.deleted_at) throw refuse(404, `“${routine.name}” was deleted.`)
    return routine
  }

  // Returns the queued run at once. Its later states are only visible by reading the run from the
  // table again.
  function startRun(routine: Routine, isDryRun: boolean): RoutineRun {
    const run = runs.add({ routine_id: routine.id, is_dry_run: isDryRun ? 1 : 0 })
    // Reads the run again, because it may have been cancelled since the job was scheduled. Without
    // this check, a run cancelled while queued would be set to running. The changes come from a
    // function, so a duration and a memory id are only created if they are used.
    const changeRunIfInStatus = (
      expectedStatus: RoutineRun['status'],
      getChanges: () => Partial<RoutineRun>,
    ) => {
      if (runs.find(run.id)?.status === expectedStatus) runs.change(run.id, getChanges())
    }
    world.job(1000, () => {
      changeRunIfInStatus('queued', () => ({ status: 'running' }))
      // Scheduled from within the first job, so its delay of 5000 starts after the 1000 have
      // passed. It's also scheduled for a cancelled run, but then finds the wrong status and
      // changes nothing.
      world.job(5000, () => {
        // The fields after the spread win, so a result can't set its own status. A comparison that
        // has found no rows also ends as a success.
        const finishRun = (result: Partial<RoutineRun>) =>
          changeRunIfInStatus('running', () => ({
            ...result,
            status: 'success',
            elapsed_ms: Date.now() - Date.parse(run.started_at),
            memory_id: world.nextId(),
          }))
        if (!isComparisonRoutine(routine)) return finishRun(getSampleRunResult(routine.slug))
        const documents = getComparedDocuments(routine)
        // The job doesn't wait for this promise, so the run can still be running after the job has
        // returned.
        void compareFiles(documents).then((rows) => {
          finishRun({
            ...summarizeDocumentComparison(rows),
            comparison: { ...NO_CLOUDS, documents, rows },
          })
          // If the run was cancelled during the comparison, `finishRun` has changed nothing and
          // `comparison` is still null. The callback is then skipped, as it is when there are no
          // rows.
          if (rows.length > 0 && runs.find(run.id)?.comparison) onCompared(run.id)
        })
      })
    })
    return run
  }
  // Only the role "target_submittal" becomes an output, and any other role an input. A routine
  // without documents gives an empty list.
  const getComparedDocuments = ({ output_config }: Routine): Comparison['documents'] =>
    ((output_config['documents'] ?? []) as { file_id: number; role: string }[]).map(
      ({ file_id, role }) => ({
        file: file_id,
        direction: role === 'target_submittal' ? 'output' : 'input',
      }),
    )
  // The samples name their documents, while comparisons need file ids. This looks up each id once,
  // by title or by file name, after the files and routines have been added. Changing rows inside
  // the loop is fine, because `filter` has already made a separate array.
  for (const { id, output_config } of table.all().filter(isComparisonRoutine)) {
    const documentsWithFileIds = (output_config['documents'] as { name: string }[]).map(
      (document) => ({
        ...document,
        file_id: storedFiles
          .all()
          .find(({ title, content }) => [title, content.name].includes(document.name))?.id,
      }),
    )
    table.change(id, { output_config: { ...output_config, documents: documentsWithFileIds } })
  }

  world.on('GET /api/routines', ({ query }) => {
    const all = getVisibleRoutines()
    // "multi" asks for routines with steps. Any other value that isn't empty asks for those
    // without.
    const type = query.get('type')
    // The rows come from `matches`, but the statistics from `all`, so the totals don't change
    // while the user filters.
    const matches = all.filter(
      (routine) =>
        matchesSearch(query, routine.name, routine.slug, routine.description) &&
        matchesFilter(query, 'status', routine.status) &&
        matchesFilter(query, 'trigger_type', routine.trigger_type) &&
        (!type || (type === 'multi') === (routine.has_subroutines === 1)),
    )
    const sort = query.get('sort') as SortKey | null
    if (sort) {
      const way = query.get('dir') === 'desc' ? -1 : 1
      // The key "updated_at" sorts by the start of the last run, not by the field of that name.
      const getSortValue = (routine: Routine) =>
        (sort === 'updated_at' ? getLastRun(routine)?.started_at : routine[sort]) ?? ''
      matches.sort((a, b) => way * getSortValue(a).localeCompare(getSortValue(b)))
    }
    const preparations = getSetups()
    // The remaining setups count as preparing, so with 3 setups of which 1 has failed, `preparing`
    // is 2.
    const failed = preparations.filter(({ state }) => state === 'failed').length
    const countRoutines = (status: string) =>
      all.filter((routine) => routine.status === status).length
    // Builds an object with routine ids as keys, for the matching routines only. A routine for
    // which `getValue` returns null gets no key at all.
    const getValuesByRoutineId = <Value>(getValue: (routine: Routine) => Value | null) =>
      Object.fromEntries(
        matches.flatMap((routine) => {
          const given = getValue(routine)
          return given === null ? [] : [[routine.id, given]]
        }),
      )
    return {
      subagents: matches.map(({ steps: _, ...routine }) => routine),
      stats: {
        total: all.length,
        active: countRoutines('active'),
        draft: countRoutines('draft'),
        paused: countRoutines('paused'),
        preparing: preparations.length - failed,
        setup_failed: failed,
      },
      preparations,
      in_flight_by_routine: getValuesByRoutineId(({ id }) => {
        const run = getRuns(id).find(({ status }) => IN_FLIGHT.has(status))
        return run ? { id: run.id, status: run.status, is_dry_run: run.is_dry_run } : null
      }),
      run_stats: getValuesByRoutineId((routine) => {
        const last = getLastRun(routine)
        return last ? { runs: getRuns(routine.id).length, last_run: last.started_at } : null
      }),
      step_names_by_parent: getValuesByRoutineId(({ steps }) =>
        steps.length === 0
          ? null
          : steps.flatMap(({ routine_id }) => {
              const step = table.find(routine_id)
              return step ? [{ id: step.id, name: step.name }] : []
            }),
      ),
      step_statuses_by_parent: getValuesByRoutineId((routine) => {
        const last = getLastRun(routine)
        if (routine.steps.length === 0 || !last) return null
        // The keys are the ids of the routines that do the steps. The position matters too,
        // because the state of a step is worked out from it.
        return Object.fromEntries(
          routine.steps.map(({ routine_id }, index) => [routine_id, getRunStepState(last, index)]),
        )
      }),
    }
  })
  // Defined after the endpoint that uses it, which works because the handler only runs once this
  // function has finished.
  const getLastRun = ({ id }: Routine) => getRuns(id)[0]

  // If the stamp is the same as before, no routine or run has been saved in between, so the app
  // can keep the list it has.
  world.on('GET /api/routines/inflight-status', () => ({
    ok: true,
    version_stamp: String(changes),
    in_flight: getRunningRuns().map(({ id, routine_id, status }) => ({ id, routine_id, status })),
  }))

  world.on('POST /api/routines/:id/test-run', ({ params, json, request }) => {
    // Reject multipart requests, because the service only reads form-encoded fields or JSON here.
    // It would miss the field `dry_run`, and start a real run instead of a test.
    if (/multipart/.test(request.headers.get('content-type') ?? ''))
      throw refuse(415, 'Send the fields form-encoded or as JSON.')
    const routine = getRoutine(params.id)
    if (routine.status !== 'active') throw refuse(422, 'Activate this routine before running it.')
    // Form fields arrive as text and JSON can hold a boolean, so "1", 1 and true are all accepted.
    const isDryRun = Number(json()['dry_run']) === 1 || json()['dry_run'] === true
    startRun(routine, isDryRun)
    return {
      success: true,
      message: isDryRun ? `Dry test of “${routine.name}” queued.` : `“${routine.name}” queued.`,
    }
  })
  world.on('POST /api/routines/runs/:id/cancel', ({ params }) => {
    const run = runs.get(params.id)
    // Prevents a late request from replacing the status of a run that has already finished.
    if (!IN_FLIGHT.has(run.status)) throw refuse(409, 'This run has already ended.')
    // The scheduled jobs aren't removed. They still fire, but leave the run alone because its
    // status no longer matches.
    runs.change(run.id, { status: 'cancelled' })
    return { success: true, message: 'Stopping the run.' }
  })

  world.on('POST /api/routines/:id/delete', ({ params }) => {
    const routine = getRoutine(params.id)
    // Deleted routines have no steps left, so they don't block the deletion of a routine they used
    // to contain.
    const users = table
      .all()
      .filter(({ steps }) => steps.some(({ routine_id }) => routine_id === routine.id))
    if (users[0])
      throw refuse(
        409,
        `“${routine.name}” is a step of “${users[0].name}”. Take it out of there first.`,
      )
    // Removes the steps that were created for this routine, and keeps those that also exist on
    // their own.
    for (const { routine_id, is_reused } of routine.steps)
      if (!is_reused && table.find(routine_id)) table.remove(routine_id)
    // The row is kept so that earlier runs can still find their routine and its name. Emptying the
    // steps releases the reused routines, which could otherwise not be deleted.
    table.change(routine.id, { deleted_at: new Date().toISOString(), steps: [] })
    return { success: true, message: `Deleted “${routine.name}”.` }
  })

  const { registerSection, preferences } = world.use(dashboard)
  const isManualRoutine = ({ trigger_type }: Routine) => trigger_type === 'manual'
  // Passed as a function, so the defaults follow the routines that exist when they are needed.
  preferences.setDefaultRoutines(() =>
    getVisibleRoutines()
      .filter((routine) => isManualRoutine(routine) && routine.status !== 'draft')
      .map(({ id }) => id),
  )
  registerSection('routines', () => ({
    eligible: currentSession.role !== 'client',
    available: getVisibleRoutines()
      .filter((routine) => isManualRoutine(routine) && routine.status === 'active')
      .map(({ id, name, status }) => ({ id, name, status })),
    pinned: preferences
      .getPreferences()
      .pinned_routine_ids.flatMap((id) => table.find(id) ?? [])
      .filter(({ deleted_at }) => !deleted_at),
    findings: runs
      .all()
      .filter(({ status, routine_id }) => {
        // Runs of deleted routines still pass, because the routine is in the table. A run whose
        // routine can't be found is dropped.
        const routine = table.find(routine_id)
        return !IN_FLIGHT.has(status) && routine && isRoutineVisible(routine)
      })
      .toSorted((a, b) => b.started_at.localeCompare(a.started_at))
      .slice(0, 5)
      .map((run) => ({
        id: run.id,
        routine_id: run.routine_id,
        routine_name: table.find(run.routine_id)?.name ?? 'Routine',
        is_today: run.started_at >= dateTimeFromNow(0, '00:00'),
        summary: run.output,
        run_status: run.status,
        error_message: run.error_message,
      })),
  }))

  return {
    routines: table,
    /** Returns a routine. Throws if it was deleted or if the signed-in user can't see it. */
    getRoutine,
    runs,
    getVisibleRoutines,
    isVisible: isRoutineVisible,
    getRuns,
    startRun,
    /**
     * Sets the function that returns document comparisons whose routine is still being created. The
     * list of routines shows them first.
     */
    provideSetups(read: () => Setup[]) {
      getSetups = read
    },
    /**
     * Sets the function that compares documents, and a callback that gets the id of the run after
     * each comparison.
     */
    provideComparison(read: typeof compareFiles, after: typeof onCompared) {
      // `startRun` reads both functions only when a run reaches its comparison, so runs that are
      // already queued use the new ones too.
      compareFiles = read
      onCompared = after
    },
  }
}

/**
 * Apart from "updated_at", these keys are read directly from the routine and compared with
 * `localeCompare`, so a new key has to name a field with text or null.
 */
type SortKey = 'name' | 'trigger_type' | 'output_destination' | 'status' | 'updated_at'

export const isComparisonRoutine = ({ output_config }: Routine) =>
  output_config['routine_type'] === 'document_conformance'

/**
 * The state of a comparison for which no marked copy has been made yet.
 */
const NO_CLOUDS: Pick<Comparison, 'clouds' | 'clouded' | 'cloudedFile'> = {
  clouds: '',
  clouded: 0,
  cloudedFile: null,
}

/**
 * Runs don't store the state of each step, so it is estimated from the status and the position.
 * With three steps, a running run gives done, waiting, waiting, and a failed one gives done,
 * failed, failed. While the run is queued, all steps are waiting.
 */
export function getRunStepState({ status }: RoutineRun, index: number): string {
  if (status === 'success') return 'done'
  const isFirst = index === 0
  if (IN_FLIGHT.has(status)) return isFirst && status === 'running' ? 'done' : 'waiting'
  if (isFirst) return 'done'
  return status === 'cancelled' ? 'cancelled' : 'failed'
}

/**
 * The start time is missing here because it has to be taken for each run. The null `memory_id`
 * keeps a run out of the results until it has finished.
 */
const NEW_RUN: Partial<RoutineRun> = {
  status: 'queued',
  is_dry_run: 0,
  trigger: 'manual',
  elapsed_ms: 0,
  significance: 'routine',
  title: null,
  summary: null,
  output: null,
  error_message: null,
  memory_id: null,
  result_deleted_at: null,
  deleted_at: null,
  fallback_chain: [],
  comparison: null,
}

/**
 * A function, so that each routine gets its own timestamps, arrays and objects instead of sharing
 * them with others.
 */
const createDefaultRoutineFields = (): Partial<Routine> => ({
  description: '',
  status: 'draft',
  visibility: 'personal',
  team_audience: null,
  trigger_type: 'manual',
  trigger_cron: null,
  trigger_config: {},
  trigger_aliases: '',
  output_destination: 'chat',
  output_destinations: ['chat'],
  output_config: {},
  has_subroutines: 0,
  user_task_description: '',
  system_prompt: '',
  decomposition_prompt: '',
  synthesis_prompt: '',
  parent_max_iterations: 3,
  allowed_tools: [],
  preferred_model: null,
  fallback_model: null,
  planner_model: null,
  owner_id: 11,
  created_at: new Date().toISOString(),
  updated_at: new Date().toISOString(),
  steps: [],
  is_step: false,
  deleted_at: null,
})
