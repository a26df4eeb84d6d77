/*
 * Plays a background search that runs on the clock alone. `start` notes the time and sets a timer
 * for the end; in between, `describe` works out stage, sources and coverage from the time passed,
 * so no progress is stored. A run ends when `finish` posts a message to its thread and keeps it as
 * the report, either after the last stage or shortly after a cancellation. The runs live in a map
 * by their UUID and stay there after they end.
 */
import { randomUUID } from 'node:crypto'
import { refuse, type World } from '../world.ts'
import conversations, { type StoredMessage } from './conversations.ts'

interface Research {
  operation_uuid: string
  thread_id: number
  startedAt: number
  cancelled: boolean
  /**
   * Set once, by `finish`. Its presence is what moves a run from `active` to `completions`.
   */
  report?: StoredMessage
}

/** Long searches in the background. How far one is follows from the time that has passed. */
export default function webResearch(world: World) {
  const { threads, say } = world.use(conversations)
  const runs = new Map<string, Research>()
  const find = (id: string) => {
    const run = runs.get(id)
    if (!run) throw refuse(404, 'There is no such research.')
    return run
  }

  const finish = (run: Research, status: string, message: string) => {
    // The first ending wins: a cancellation that comes after the report, or a second one, posts
    // nothing more. Nothing is posted either when the thread no longer exists.
    if (run.report || !threads.find(run.thread_id)) return
    const { operation_uuid } = run
    const web_research_background_status = status
    run.report = say(run.thread_id, {
      role: 'assistant',
      message,
      operation_uuid,
      web_research_background_status,
    })
  }

  world.on('GET /api/web-research/background', ({ query }) => {
    // Without a `thread_id` this is 0, which the filter takes as "no limit", so the runs of every
    // thread are listed.
    const thread = Number(query.get('thread_id'))
    const ofThread = [...runs.values()].filter((run) => !thread || run.thread_id === thread)
    return {
      active: ofThread.filter((run) => !run.report).map(describe),
      completions: ofThread.flatMap(({ operation_uuid, report }) =>
        report
          ? {
              operation_uuid,
              id: report.id,
              content: report.message,
              created_at: report.created_at,
              status: report.web_research_background_status,
            }
          : [],
      ),
    }
  })
  world.on('GET /api/web-research/background/:id', ({ params }) => ({
    research: describe(find(params.id)),
  }))
  world.on('POST /api/web-research/background/:id/cancel', ({ params, json }) => {
    const run = find(params.id)
    // The flag is set at once, so the answer already says 'cancelling'; the closing message
    // follows 1.5 seconds later.
    run.cancelled = true
    const { summarize } = json<{ summarize: boolean }>()
    const rest = summarize ? ' So far: two suppliers lowered their prices.' : ''
    setTimeout(() => finish(run, 'cancelled', `The research was stopped.${rest}`), 1500)
    return { research: describe(run) }
  })

  return {
    start(thread_id: number): Research {
      const operation_uuid = randomUUID()
      const run: Research = { operation_uuid, thread_id, startedAt: Date.now(), cancelled: false }
      runs.set(operation_uuid, run)
      // The flag is read when the timer fires, not when it is set. For a run cancelled at 13 s
      // this timer does nothing at 14 s, and the cancellation's own timer ends the run at 14.5 s.
      setTimeout(() => run.cancelled || finish(run, 'succeeded', REPORT), LAST_STAGE_ENDS)
      return run
    },
  }
}

const STAGES = [
  { until: 2000, stage: 'query_planning', stage_label: 'Planning the searches' },
  { until: 5000, stage: 'source_selection', stage_label: 'Selecting sources' },
  { until: 11_000, stage: 'source_verification', stage_label: 'Checking the sources' },
  { until: 14_000, stage: 'answer_composition', stage_label: 'Writing the report' },
] as const
/**
 * Has to equal the last `until` above, so that the report arrives just as the last stage ends.
 */
const LAST_STAGE_ENDS = 14_000

const SOURCES = [
  { host: 'northyard.example', title: 'Winter price list' },
  { host: 'roofersweekly.example', title: 'Material prices in December' },
  { host: 'calderbuilding.example', title: 'Asphalt shingles, all colours' },
  { host: 'portalder.example', title: 'Building permits this year' },
]

const REPORT = `## Shingle prices this winter

Two of three suppliers lowered their prices by **3 to 4 %** since October. The third expects to follow in January.

- For Harbor Street, ordering now costs about $130 more than in January.
- Slate grey is the colour most likely to run out.

**Order now.** The saving is smaller than one day of waiting.`

/**
 * The state of a run as the app shows it, worked out afresh at each call.
 */
function describe(run: Research) {
  const passed = Date.now() - run.startedAt
  // The first stage whose end still lies ahead: at 6 s that is 'source_verification'. After 14 s
  // none is left, and the last stage stays.
  const now = STAGES.find(({ until }) => passed < until) ?? STAGES[3]
  // From 5 s on, one source is checked every 1.5 s, held between 0 and 4. At 8 s it is 3000 / 1500
  // = 2; at 11 s all four are done, just as the checking stage ends. The coverage follows from
  // this count: partial from the first source, supported from the third.
  const checked = Math.min(SOURCES.length, Math.max(0, Math.floor((passed - 5000) / 1500)))
  // The report's status goes before the flag, so a run that was finished before somebody cancelled
  // it still reads 'succeeded'.
  const status = run.report?.web_research_background_status
  return {
    operation_uuid: run.operation_uuid,
    thread_id: run.thread_id,
    thread_title: 'Shingle prices this winter',
    status: status ?? (run.cancelled ? 'cancelling' : 'running'),
    stage: now.stage,
    stage_label: now.stage_label,
    processed_source_count: checked,
    verified_source_count: checked,
    eligible_source_count: checked,
    selected_source_count: passed < 5000 ? 0 : SOURCES.length,
    coverage_supported_count: checked > 2 ? 2 : 0,
    coverage_partially_supported_count: checked > 0 ? 1 : 0,
    coverage_aspect_count: 3,
    coverage_supported: checked > 2 ? ['Prices today', 'Prices in October'] : [],
    coverage_partially_supported: checked > 0 ? ['Prices in January'] : [],
    coverage_missing: [],
    coverage_complete: checked === SOURCES.length,
    elapsed_seconds: Math.round(passed / 1000),
    eta: { minimum_minutes: 1, maximum_minutes: 1, basis: 'recent runs' },
    current_activity: { stamp: now.stage, line: `${now.stage_label}…`, at: null },
    planned_searches: [
      { query: 'asphalt shingle prices December', page: 1, status: 'completed', result_count: 14 },
      { query: 'roofing material forecast', page: 1, status: 'completed', result_count: 9 },
    ],
    source_progress: SOURCES.slice(0, checked).map(({ host, title }) => ({
      host,
      title,
      url: `https://${host}/`,
      status: 'verified',
      eligibility_reason: '',
    })),
    started_at: new Date(run.startedAt).toISOString(),
    last_activity_at: new Date().toISOString(),
    cancel_requested: run.cancelled,
    answer: run.report?.message,
  }
}
