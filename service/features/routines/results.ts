/*
 * Serves the run history of a single routine and the list of results across routines, along with
 * the CSV, PDF and file lists made from runs. List requests go through shared checks for archive
 * state, filters, period and search, are then paged, and are finally mapped to the response shape.
 * A run has two independent archive marks: `deleted_at` hides it in the run history, and
 * `result_deleted_at` hides its result. Archiving in bulk takes two requests in order: one stores
 * a selection under a token, and the next one spends that token. The map of these selections is
 * the only state kept here, as the rest is read from the tables on each request.
 */
import { randomUUID } from 'node:crypto'
import { formatLocalIsoDate } from '../../../src/lib/time.ts'
import { formatDateAndTime } from '../../company/dates.ts'
import { createPdf } from '../../company/pdf.ts'
import { buildCsvText } from '../../world/csv.ts'
import { createDownloadResponse } from '../../world/download.ts'
import { paginate } from '../../world/paging.ts'
import { matchesFilter } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import files from '../files/files.ts'
import people from '../users/people.ts'
import { findDeviatingQuotes } from './conformance.ts'
import routines, { type Routine, type RoutineRun } from './routines.ts'

/**
 * Both lists send these sizes to the app and also pass 25 to `paginate`, so a change here should
 * keep 25 or adjust those calls too.
 */
const PAGE_SIZES = [10, 25, 50, 100]

/** Endpoints for the runs of a single routine, and for the results of all routines. */
export default function routineResults(world: World) {
  // Despite its local name, `isMine` doesn't mean ownership. It also accepts team routines, and
  // accepts everything for a super admin.
  const { routines: table, runs, getRuns, isVisible: isMine } = world.use(routines)
  const storedFiles = world.use(files)
  const currentSession = world.use(session)

  // The role only has to contain "admin", so "super_admin" passes as well. A missing routine has
  // no owner to match, so then the role decides.
  const canManage = (routine: Routine | undefined) =>
    routine?.owner_id === currentSession.user.id || /admin/.test(currentSession.role ?? '')
  // Compares days as text, with both ends included. The fallbacks are open ends, because a day
  // that starts with "2" sorts after "0" and before "9". Using `||` makes an empty parameter count
  // as absent.
  const isRunInPeriod = (query: URLSearchParams, { started_at }: RoutineRun) => {
    const day = formatLocalIsoDate(new Date(started_at))
    return day >= (query.get('from') || '0') && day <= (query.get('to') || '9')
  }
  // `join` turns a null text into nothing instead of the word "null". Because the texts are joined
  // with spaces, a search can match across two of them: a title that ends in "storm" and an output
  // that starts with "watch" match "storm watch".
  const matchesSearch = (query: URLSearchParams, ...texts: (string | null)[]) =>
    texts
      .join(' ')
      .toLowerCase()
      .includes((query.get('q') ?? '').toLowerCase())

  // Shared by the paged list and the CSV export, so that both filter alike and keep the order of
  // `getRuns`, newest first.
  const findRuns = (routineId: string, query: URLSearchParams) =>
    getRuns(Number(routineId)).filter(
      (run) =>
        (query.get('include_archived') === '1' || !run.deleted_at) &&
        matchesFilter(query, 'significance', run.significance) &&
        isRunInPeriod(query, run) &&
        matchesSearch(query, run.summary, run.output, run.error_message),
    )
  world.on('GET /api/routines/:id/runs', ({ params, query }) => {
    const routine = table.get(params.id)
    const { rows, pagination } = paginate(findRuns(params.id, query), query, 25)
    // The counts ignore the filters in the query and leave out archived runs even if the list
    // includes them, so they can differ from the number of rows found.
    const all = getRuns(routine.id).filter(({ deleted_at }) => !deleted_at)
    // The field `routine_count` below counts runs with the significance "routine", not routines.
    // Failures are counted separately from significance, so a failed major run adds to both
    // numbers.
    const countRuns = (test: (run: RoutineRun) => boolean) => all.filter(test).length
    return {
      subagent: {
        id: routine.id,
        name: routine.name,
        status: routine.status,
        review_depth: routine.output_config['review_depth'] ?? null,
      },
      runs: rows.map(toRunResponse),
      pagination,
      counts: {
        total: all.length,
        major_count: countRuns(({ significance }) => significance === 'major'),
        minor_count: countRuns(({ significance }) => significance === 'minor'),
        routine_count: countRuns(({ significance }) => significance === 'routine'),
        failed_count: countRuns(({ status }) => status === 'failure'),
      },
      allowed_per_page: PAGE_SIZES,
    }
  })
  world.on('GET /admin/subagents/:id/runs', ({ params, query }) => {
    // Exports all runs that pass the filters, without paging. The order of these values has to
    // match the header row below.
    const rows = findRuns(params.id, query).map((run) => [
      String(run.id),
      run.started_at,
      run.status,
      run.significance,
      run.summary ?? '',
    ])
    const text = buildCsvText([['Run', 'Started', 'Status', 'Significance', 'Summary'], ...rows])
    return createDownloadResponse(new File([text], 'runs.csv', { type: 'text/csv' }))
  })

  // Registers the endpoints for archiving and unarchiving with the same code. `time` is a function
  // so that the timestamp is taken when the request arrives. A plain value would stay at the
  // moment the endpoints were registered.
  for (const [action, time] of [
    ['archive', () => new Date().toISOString()],
    ['unarchive', () => null],
  ] as const) {
    world.on(`POST /api/routines/runs/:id/${action}`, ({ params }) => {
      runs.change(params.id, { deleted_at: time() })
      return { ok: true }
    })
    // The id in this path is a `memory_id`, while the path above takes a run id. The run is
    // therefore searched for first, and then changed by its own id.
    world.on(`POST /api/routines/findings/:id/${action}`, ({ params }) => {
      const run = runs.all().find(({ memory_id }) => memory_id === Number(params.id))
      if (!run) throw refuse(404, 'This result no longer exists.')
      if (!canManage(table.find(run.routine_id))) throw refuse(403, 'Only the owner can do this.')
      runs.change(run.id, { result_deleted_at: time() })
      return { ok: true }
    })
  }

  world.on('GET /api/routines/runs/:id/report.pdf', ({ params, query }) => {
    const run = runs.get(params.id)
    const name = run.title ?? table.find(run.routine_id)?.name ?? 'Routine'
    // Uses the first text that isn't null, so a failed run without output gives a document with
    // its error message.
    const report = `# ${name}\n\n${run.output ?? run.error_message ?? run.summary ?? ''}`
    return query.get('audit') === '1'
      ? createDownloadResponse(createPdf('audit.pdf', createAuditReport(run), report))
      : createDownloadResponse(createPdf('report.pdf', report))
  })
  world.on('GET /api/routines/runs/:id/files', ({ params }) => ({
    files: (runs.get(params.id).comparison?.documents ?? []).flatMap(({ file, direction }) => {
      // A document whose file is no longer stored is left out, because `flatMap` drops the empty
      // array.
      const storedFile = storedFiles.find(file)
      if (!storedFile) return []
      const { name, type: mime, size } = storedFile.content
      const source = direction === 'input' ? 'Compared document' : 'Target document'
      return [{ id: file, title: storedFile.title, name, mime, size, source }]
    }),
  }))

  // A run has a result once it has a `memory_id`, so runs in progress are left out. Deleted
  // routines stay in the table, so `find` still returns them and their results remain listed.
  const getVisibleRunsWithResults = () =>
    runs
      .all()
      .filter(({ memory_id, routine_id }) => {
        const routine = table.find(routine_id)
        return memory_id !== null && routine && isMine(routine)
      })
      .toSorted((a, b) => b.started_at.localeCompare(a.started_at))
  // With `scope=account`, this check lets each run pass, but the callers have already limited the
  // runs to those the user can see.
  const isOwnRunOrAllRunsRequested = (query: URLSearchParams, { routine_id }: RoutineRun) =>
    query.get('scope') === 'account' || table.find(routine_id)?.owner_id === currentSession.user.id
  // Used by both the list and the selection, so "all matching" means the same results that the
  // user has found in the list.
  const findRunsWithResults = (query: URLSearchParams) =>
    getVisibleRunsWithResults().filter((run) => {
      // Looked up so that searching for the name of a routine also finds its results.
      const routine = table.find(run.routine_id)
      return (
        (query.get('include_archived') === '1' || !run.result_deleted_at) &&
        isOwnRunOrAllRunsRequested(query, run) &&
        matchesFilter(query, 'significance', run.significance) &&
        matchesFilter(query, 'routine_id', run.routine_id) &&
        isRunInPeriod(query, run) &&
        matchesSearch(query, run.title, run.output, routine?.name ?? '')
      )
    })
  const toRoutineResultResponse = (run: RoutineRun) => {
    const routine = table.find(run.routine_id)
    // Results of a team routine get the scope "account". If the routine is missing, the result
    // counts as personal and the routine's fields stay undefined.
    const isTeam = routine?.visibility === 'team'
    return {
      memory_id: run.memory_id,
      run_id: run.id,
      routine_name: routine?.name,
      routine_status: routine?.status,
      significance: run.significance,
      result_title: run.title,
      summary: run.summary,
      memory_value: run.output,
      created_at: run.started_at,
      archived_at: run.result_deleted_at,
      owner_name: world.use(people).getName(routine?.owner_id),
      memory_user_id: routine?.owner_id,
      memory_scope: isTeam ? 'account' : 'user',
      memory_audience: routine?.team_audience,
      can_manage: canManage(routine),
      has_embedding: 1,
      run_status: run.status,
      error_message: run.error_message,
    }
  }
  world.on('GET /api/routines/results', ({ query }) => {
    // The basis for the statistics follows the chosen scope, but not the search, period or other
    // filters. The numbers stay the same while the user narrows the list.
    const visibleRuns = getVisibleRunsWithResults().filter(
      (run) => !run.result_deleted_at && isOwnRunOrAllRunsRequested(query, run),
    )
    const { rows, pagination } = paginate(findRunsWithResults(query), query, 25)
    const countResultsWithSignificance = (countedSignificance: RoutineRun['significance']) =>
      visibleRuns.filter(({ significance }) => significance === countedSignificance).length
    // Ignores the scope and the archive marks, so the filter also offers routines whose results
    // are all hidden at the moment. A `Set` keeps the order of insertion, so the routine with the
    // newest result comes first.
    const producing = [...new Set(getVisibleRunsWithResults().map(({ routine_id }) => routine_id))]
    return {
      findings: rows.map(toRoutineResultResponse),
      stats: {
        total: visibleRuns.length,
        major_count: countResultsWithSignificance('major'),
        minor_count: countResultsWithSignificance('minor'),
        routine_count: countResultsWithSignificance('routine'),
        routines_producing: new Set(visibleRuns.map(({ routine_id }) => routine_id)).size,
      },
      pagination,
      routine_options: producing
        .flatMap((id) => table.find(id) ?? [])
        .map(({ id, name, status, deleted_at }) => ({ id, name, status, deleted_at })),
      allowed_per_page: PAGE_SIZES,
      has_team_routines_visible: table.all().some(({ visibility }) => visibility === 'team'),
      current_user_id: currentSession.user.id,
    }
  })

  /**
   * Ids of the routine results that the user has selected, by a token for the selection. A bulk
   * action only applies to these results, and not to newer ones that also match the filter.
   */
  const selections = new Map<string, number[]>()
  world.on('POST /api/routines/results/selection', ({ query, json }) => {
    const { ids = [], all_matching } = json<{ ids: number[]; all_matching: boolean }>()
    // The request sends memory ids, but the selection stores run ids. Results that the user can't
    // manage are dropped without an error, so if 30 match and the user manages 20 of them, `count`
    // is 20.
    const selectedRuns = findRunsWithResults(query)
      .filter((run) => canManage(table.find(run.routine_id)))
      .filter(({ memory_id }) => all_matching || ids.includes(memory_id ?? 0))
    if (selectedRuns.length === 0) throw refuse(422, 'Select at least one result.')
    const token = randomUUID()
    selections.set(
      token,
      selectedRuns.map(({ id }) => id),
    )
    return { token, count: selectedRuns.length }
  })
  world.on('POST /api/routines/results/archive', ({ json }) => {
    const { token = '', restore } = json<{ token: string; restore: boolean }>()
    const selectedIds = selections.get(token)
    if (!selectedIds)
      throw refuse(409, 'This selection is no longer valid. Select the results again.')
    // Each token works once. Repeating the same request finds no selection and is refused with
    // 409.
    selections.delete(token)
    for (const id of selectedIds)
      runs.change(id, { result_deleted_at: restore ? null : new Date().toISOString() })
    return { ok: true, changed: selectedIds.length }
  })
  return { toResultResponse: toRoutineResultResponse }
}

/**
 * Builds the Markdown that precedes the report in the audit PDF. The duration is rounded to whole
 * seconds, so 42,300 ms becomes 42. For each model tried, its error is shown, or its status if it
 * has none.
 */
const createAuditReport = (run: RoutineRun) =>
  [
    `# Audit of run ${run.id}`,
    '',
    `Started: ${formatDateAndTime(run.started_at)}`,
    `Took: ${Math.round(run.elapsed_ms / 1000)} seconds`,
    `Status: ${run.status}`,
    `Significance: ${run.significance}`,
    ...run.fallback_chain.map(({ model, status, error }) => `Model ${model}: ${error ?? status}`),
  ].join('\n')

function toRunResponse(run: RoutineRun) {
  const { comparison, output, status } = run
  // A comparison without rows, or a run without output, counts as having no matrix. TypeScript
  // also narrows `comparison` through this constant, which is why the spread below can read its
  // fields without another null check.
  const hasMatrix = comparison !== null && comparison.rows.length > 0 && output !== null
  // Spreading `false` adds nothing, so a run without a matrix lacks the last group of fields
  // entirely. With 3 deviating quotes of which 2 are marked in the copy, the anchored count is 2
  // and the log-only count is 3 - 2 = 1.
  return {
    run_id: run.id,
    run_status: status,
    is_dry_run: run.is_dry_run,
    significance: run.significance,
    started_at: run.started_at,
    elapsed_ms: run.elapsed_ms,
    input_tokens: output ? 12_480 : 0,
    output_tokens: output ? 1320 : 0,
    trigger_source: run.is_dry_run ? 'dry test' : run.trigger,
    summary: run.summary,
    output_preview: null,
    memory_value: output,
    error_message: run.error_message,
    memory_id: run.memory_id,
    archived_at: run.result_deleted_at,
    has_embedding: output !== null,
    run_archived_at: run.deleted_at,
    fallback_chain: JSON.stringify(run.fallback_chain),
    conformance_artifact_id: hasMatrix ? run.id : null,
    conformance_matrix_status: hasMatrix ? 'completed' : null,
    ...(hasMatrix && {
      // Older runs have no copy of the document with marked deviations. Report "failed" for them,
      // so that the app offers to create one.
      conformance_annotation_status: comparison.clouds || 'failed',
      conformance_output_file_id: comparison.cloudedFile,
      conformance_findings_status: 'completed',
      conformance_degradation_level: 'none',
      conformance_anchored_count: comparison.clouded,
      conformance_log_only_count: findDeviatingQuotes(comparison.rows).length - comparison.clouded,
    }),
  }
}
