/*
 * Keeps research runs in a map under their job IDs and builds each response from the job's
 * progress at the moment of the request. `start` schedules a job that hands the fixed report to
 * `endResearch`, which records the final status and adds the report to the conversation as an
 * assistant message. Cancelling ends a run through a second job, with a short summary or with no
 * message at all. The endpoints, the dashboard section and the returned methods share the map, and
 * ended runs stay in it.
 */
import { createPdf } from '../../company/pdf.ts'
import type { Job } from '../../world/job.ts'
import { refuse, type World } from '../../world/world.ts'
import files from '../files/files.ts'
import dashboard from '../home/dashboard.ts'
import conversations, { type StoredMessage } from './conversations.ts'

/**
 * A run is running at first, cancelling once its job is cancelled while `end` is still unset, and
 * over as soon as `end` has a value.
 */
interface Research {
  thread_id: number
  job: Job
  /** The final status, once the research has ended. */
  end?: string
  /**
   * The message with the result. Undefined while the research is running, or if the user has
   * stopped it without asking for a summary.
   */
  report?: StoredMessage
  /** ID of the PDF file that was created when the user saved the report. */
  pdf?: number
}

/** Long web searches in the background. Each ends with a report. */
export default function webResearch(world: World) {
  const { addMessage } = world.use(conversations)
  const storedFiles = world.use(files)
  const runs = new Map<string, Research>()
  const getResearchRun = (id: string) => {
    const run = runs.get(id)
    if (!run) throw refuse(404, 'This research no longer exists.')
    return run
  }
  // Sets `end` before looking at the message, so a run that was stopped without a summary still
  // counts as ended. With an empty message `report` stays undefined, which keeps the run out of
  // `completions` and makes saving a PDF fail with 409.
  const endResearch = (run: Research, status: string, message: string) => {
    run.end = status
    if (!message) return
    run.report = addMessage(run.thread_id, {
      role: 'assistant',
      message,
      operation_uuid: run.job.id,
      web_research_background_status: status,
    })
  }

  world.on('GET /api/web-research/background', ({ query }) => {
    const thread = Number(query.get('thread_id'))
    // A missing `thread_id` becomes 0 and text that isn't a number becomes NaN. Both are falsy, so
    // the runs of all conversations match.
    const matches = [...runs.values()].filter((run) => !thread || run.thread_id === thread)
    return {
      active: matches.filter((run) => !run.end).map(toResearchResponse),
      completions: matches.flatMap((run) =>
        run.report ? toCompletedResearchResponse(run.report) : [],
      ),
    }
  })
  world.on('GET /api/web-research/background/:id', ({ params }) => ({
    research: toResearchResponse(getResearchRun(params.id)),
  }))
  const cancelResearch = (id: string, summarize: boolean) => {
    const run = getResearchRun(id)
    // Checks the job rather than `end`, so a run whose cancellation is still pending can't get a
    // second ending scheduled.
    if (run.job.state !== 'running') throw refuse(409, 'This research has already ended.')
    run.job.cancel()
    const summary = summarize ? `The research was stopped. ${SUMMARY}` : ''
    // The ending comes later, from a job of its own. Until then `end` is unset, so the response
    // below can say "cancelling", and later requests say "cancelled".
    world.job(1500, () => endResearch(run, 'cancelled', summary))
    return toResearchResponse(run)
  }
  world.on('POST /api/web-research/background/:id/cancel', ({ params, json }) => ({
    research: cancelResearch(params.id, json()['summarize'] === true),
  }))

  world.on('POST /api/web-research/background/:id/save-pdf', ({ params }) => {
    const run = getResearchRun(params.id)
    if (!run.report) throw refuse(409, 'The report isn’t finished yet.')
    // The file is created on the first save only. Saving again returns the link to the same file.
    run.pdf ??= storedFiles.add({
      content: createPdf('research-report.pdf', run.report.message),
    }).id
    return { file: createPdfLink(run.pdf) }
  })

  world
    .use(dashboard)
    .registerSection('background_research', () =>
      [...runs.values()].filter((run) => !run.end).map(toResearchDashboardResponse),
    )

  return {
    cancel: cancelResearch,
    getRuns: () => [...runs.values()],
    start(thread_id: number): Research {
      // The callback uses `run`, which is declared on the next line. This works as long as the
      // callback runs later, since reading `run` before its declaration has finished would throw.
      const job = world.job(14_000, () => endResearch(run, 'succeeded', REPORT))
      const run: Research = { thread_id, job }
      runs.set(job.id, run)
      return run
    },
  }
}

/**
 * Converts a research task for the dashboard, without the values that change every second. The
 * dashboard would treat each change as an update.
 */
function toResearchDashboardResponse(run: Research) {
  const { operation_uuid, thread_id, thread_title, status, ...facts } = toResearchResponse(run)
  // The start time is sent as `last_activity_at`, because the full response sets that field to the
  // current time.
  const { stage, eta, cancel_requested, started_at: last_activity_at } = facts
  const task = { operation_uuid, thread_id, thread_title, status }
  return { ...task, stage, eta, cancel_requested, last_activity_at }
}

/**
 * Needs only the stored message, since `endResearch` has put the job ID and the final status into
 * it.
 */
const toCompletedResearchResponse = (message: StoredMessage) => ({
  operation_uuid: message.operation_uuid,
  id: message.id,
  content: message.message,
  created_at: message.created_at,
  status: message.web_research_background_status,
})

/** The stages of the research. `from` is the progress at which a stage begins, from 0 to 1. */
const STAGES = [
  { from: 0, stage: 'query_planning', stage_label: 'Planning the searches' },
  { from: 0.15, stage: 'source_selection', stage_label: 'Selecting sources' },
  { from: 0.35, stage: 'source_verification', stage_label: 'Checking the sources' },
  { from: 0.8, stage: 'answer_composition', stage_label: 'Writing the report' },
] as const

/**
 * Derives everything from the run at the time of the call. `end` takes precedence over the job's
 * state, so a stopped run goes from "cancelling" to "cancelled" while `cancel_requested` stays
 * true.
 */
function toResearchResponse({ thread_id, job, end, report, pdf }: Research) {
  // Takes the last stage whose start has been reached, so `STAGES` must stay in ascending order. A
  // progress of 0.5 is past 0.35 but not 0.8, which gives "source_verification".
  const { stage, stage_label } = STAGES.findLast(({ from }) => job.progress >= from) ?? STAGES[0]
  // Sources are checked one after another from 0.35 on. At 0.5 the result is 0.15 × 9 = 1.35,
  // rounded up to two sources. `Math.max` is needed before 0.35, where a negative end would make
  // `slice` count from the back. At 1 the result is six, and `slice` stops at the four that exist.
  const checkedSources = SOURCES.slice(0, Math.max(0, Math.ceil((job.progress - 0.35) * 9)))
  const now = new Date().toISOString()
  return {
    operation_uuid: job.id,
    thread_id,
    thread_title: 'Shingle prices this winter',
    status: end ?? (job.state === 'cancelled' ? 'cancelling' : 'running'),
    cancel_requested: job.state === 'cancelled',
    stage,
    stage_label,
    current_activity: { stamp: stage, line: `${stage_label}…`, at: now },
    eta: { minimum_minutes: 1, maximum_minutes: 1, basis: 'recent runs' },
    started_at: new Date(job.startedAt).toISOString(),
    last_activity_at: now,
    selected_source_count: job.progress < 0.35 ? 0 : SOURCES.length,
    processed_source_count: checkedSources.length,
    verified_source_count: checkedSources.length,
    eligible_source_count: checkedSources.length,
    source_progress: checkedSources,
    planned_searches: SEARCHES,
    coverage_aspect_count: 2,
    coverage_supported_count: checkedSources.length > 2 ? 1 : 0,
    coverage_supported: checkedSources.length > 2 ? ['Prices today'] : [],
    coverage_partially_supported_count: checkedSources.length > 0 ? 1 : 0,
    coverage_partially_supported: checkedSources.length > 0 ? ['Prices in January'] : [],
    coverage_missing: [],
    answer: report?.message,
    can_save_pdf: true,
    ...(pdf && { saved_pdf: createPdfLink(pdf) }),
  }
}

const createPdfLink = (id: number) => ({ id, download_url: `/api/files/${id}/download` })

const SEARCHES = [
  { query: 'asphalt shingle prices', page: 1, status: 'completed', result_count: 14 },
  { query: 'roofing material forecast', page: 1, status: 'completed', result_count: 9 },
]

/**
 * The order is the order of checking, because the response takes a growing slice from the start.
 */
const SOURCES = [
  ['northyard.example', 'Winter price list'],
  ['roofersweekly.example', 'Material prices in December'],
  ['calderbuilding.example', 'Asphalt shingles, all colors'],
  ['portalder.example', 'Building permits this year'],
].map(([host, title]) => ({
  host,
  title,
  url: `https://${host}/`,
  status: 'verified',
  eligibility_reason: '',
}))

const SUMMARY = 'So far, two of three suppliers have lowered their prices since October.'

/**
 * Used both as the message in the conversation and, through `report.message`, as the text of the
 * PDF.
 */
const REPORT = `## Shingle prices this winter

Two of three suppliers have lowered their prices by **3% to 4%** since October. The third expects to follow in January.

- For Harbor Street, ordering now costs about $130 more than waiting until January.
- Slate gray is the color most likely to run out.

**Order now.** A day’s delay would cost more than you’d save.`
