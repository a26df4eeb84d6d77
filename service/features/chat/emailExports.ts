/*
 * Simulates collecting roofing requests from emails into a CSV file. Each run is kept in memory
 * with a timed job, and nothing is read from a mailbox: the app asks for a run, and the response
 * derives its counts from the job’s progress and a fixed set of rows. Once the job completes, the
 * response also includes the table and a stored file. Cancelling, resuming and repeating change
 * the run or its job, so the next request shows the new state.
 */
import { randomUUID } from 'node:crypto'
import type { Job } from '../../world/job.ts'
import { buildCsvText } from '../../world/csv.ts'
import { refuse, type World } from '../../world/world.ts'
import files from '../files/files.ts'

interface Export {
  /**
   * A completed export keeps the status "working". Check `job.state` to see whether it is still
   * running.
   */
  status: 'working' | 'needs_attention' | 'cancelled'
  /**
   * Resuming replaces this job, so always read it from the run instead of keeping a reference.
   */
  job: Job
  /**
   * Adds the detailed sections to the response of a completed run.
   */
  graded: boolean
  /**
   * The id of the latest run that was started as a repeat of this one.
   */
  freshRun?: string
}

/**
 * Tasks that collect data from emails into a file. They can be cancelled, resumed after a pause,
 * and repeated.
 */
export default function emailExports(world: World) {
  const storedFiles = world.use(files)
  const runs = new Map<string, Export>()
  const getEmailExport = (id: string) => {
    const run = runs.get(id)
    if (!run) throw refuse(404, 'This collection no longer exists.')
    return run
  }
  // The job does nothing when it ends. Only its progress and state are used.
  const startSimulatedJob = (ms: number) => world.job(ms, () => {})
  const startEmailExport = ({ graded = false, paused = false } = {}): string => {
    const id = randomUUID()
    const job = startSimulatedJob(12_000)
    // A paused run is one whose job is cancelled right after its start, so it can’t complete until
    // it is resumed with a new job.
    if (paused) job.cancel()
    runs.set(id, { status: paused ? 'needs_attention' : 'working', job, graded })
    return id
  }

  world.on('GET /api/email-forms/exports/:id', ({ params }) =>
    toEmailExportResponse(getEmailExport(params.id)),
  )
  world.on('POST /api/email-forms/exports/:id', ({ params, json }) => {
    const run = getEmailExport(params.id)
    const { action } = json<{ action: string }>()
    // Allowed in any state. The old run stays as it is and only gets the id of the new one, which
    // takes over `graded`.
    if (action === 'fresh') run.freshRun = startEmailExport({ graded: run.graded })
    else if (action === 'cancel' && run.job.state === 'running') {
      run.job.cancel()
      // Sets the status as well as stopping the job, because the response would otherwise show
      // “running”. A run cancelled this way can’t be resumed, since resuming requires
      // “needs_attention”.
      run.status = 'cancelled'
    } else if (action === 'resume' && run.status === 'needs_attention') {
      run.status = 'working'
      // The cancelled job isn’t continued. A new one of six seconds takes its place, and the
      // counts follow its progress.
      run.job = startSimulatedJob(6000)
    } else throw refuse(422, 'That can’t be done now.')
  })

  const getOrCreateCsvFileId = () => {
    const name = 'roof-requests.csv'
    // The app can request a completed run many times. Looking for the file by name keeps each
    // request from adding another copy, and all runs share the one file.
    const existing = storedFiles.all().find(({ content }) => content.name === name)
    // `Object.values` returns the items of an array unchanged, so the header and the row objects
    // can go through the same step.
    const text = buildCsvText([COLUMNS, ...ROWS].map((row) => Object.values(row).map(String)))
    return (existing ?? storedFiles.add({ content: new File([text], name, { type: 'text/csv' }) }))
      .id
  }

  // Only the status “working” depends on the job. The other two are sent as they are.
  function toEmailExportResponse({ status, job, graded, freshRun }: Export) {
    const isComplete = job.state === 'completed'
    // At half progress, 0.5 × 45 is rounded to 23 matches, and 206 of 412 messages are scanned.
    const matchCount = Math.round(job.progress * ROWS.length)
    return {
      status: status === 'working' ? (isComplete ? 'complete' : 'running') : status,
      fresh_run_uuid: freshRun,
      summary_05d: 'Roofing requests received by email since October.',
      scanned: Math.round(job.progress * 412),
      counts: {
        matched: matchCount,
        read: matchCount,
        rows: matchCount,
        failed: 1,
        skipped: 2,
        duplicates: 3,
      },
      needs_review: isComplete ? 1 : 0,
      inline_export_05b: true,
      resume_scope: status === 'needs_attention' ? 'Two folders left to read.' : undefined,
      mailbox_coverage: COVERAGE,
      can_start_fresh: isComplete,
      ...(isComplete && graded && { sections: createSampleExportSections(getOrCreateCsvFileId()) }),
      ...(isComplete && {
        source_collection: true,
        format_reason: 'A table, since every request has the same fields.',
        outputs: { csv: { id: getOrCreateCsvFileId() } },
        chat: true,
        columns: COLUMNS,
        rows: ROWS,
        failures: [{ source: 'scan-0412.pdf', reason: 'The page is too dark to read.' }],
      }),
    }
  }

  return { start: startEmailExport }
}

/**
 * Must be in the same order as the fields in `ROWS`. The CSV takes the values by position, so a
 * different order would put them under the wrong headers.
 */
const COLUMNS = ['Name', 'Street', 'Squares']
const STREETS = ['Harbor Street', 'Oak Lane', 'Mill Lane', 'Dunmore Hill', 'Quay Road']
/**
 * The same rows each time, since they depend only on the index. Index 4 gives “Customer 5”, “11
 * Quay Road” and 8 + (28 % 23) = 13 squares. Squares range from 8 to 30.
 */
const ROWS = Array.from({ length: 45 }, (_, index) => ({
  Name: `Customer ${index + 1}`,
  Street: `${3 + index * 2} ${STREETS[index % STREETS.length]}`,
  Squares: 8 + ((index * 7) % 23),
}))

/**
 * `labels` gives the display names for the folder ids in `searched`, so “f7” is shown as
 * “Requests”.
 */
const COVERAGE = [
  {
    selection: 'office@brightwater.example',
    searched: ['inbox', 'f7'],
    labels: { inbox: 'Inbox', f7: 'Requests' },
    skipped: [{ folder: 'Spam', reason: 'excluded at your request' }],
    metadata: {
      keyword: 'roof',
      subjects: ['New request', 'Quote request'],
      subject_match: 'Subjects match exactly.',
      near_matches: 'Two near matches were left out.',
      date_basis: 'received',
      date_from: '2026-10-01',
      timezone: 'America/New_York',
      duplicates: 'kept and marked',
    },
    gmail_repeated_05b: 6,
  },
]

/**
 * The counts of 45 are written out here and don’t follow `ROWS`, so update them if its length
 * changes.
 */
const createSampleExportSections = (fileId: number) => ({
  A: {
    counts: { matched: 45, read: 45, rows: 45, flagged: 1, duplicates: null },
    source: 'office@brightwater.example',
    provider_retries: ['One folder was read twice after a timeout.'],
    filters: [{ keyword: 'roof', date_from: '2026-10-01' }],
    artifacts: [{ url: `/api/files/${fileId}/download`, format: 'csv' }],
    messages: [
      {
        source: 'Inbox',
        uid: 4021,
        message_id: '<a1@customer.example>',
        date_header: 'Tue, 6 Oct 2026 09:12:00 -0400',
        internaldate: 1_791_292_320,
        full_body_captured: true,
        body_length_characters: 1840,
        bytes_fetched: 4120,
        parse_status: 'complete',
        all_text_parts_decoded: true,
        cap_or_truncation_applied: null,
      },
    ],
  },
  B: {
    note: 'Sizes are estimated from the customers’ descriptions.',
    source: 'the message texts',
    items: [{ customer: 'Customer 4', squares_guessed: 12 }],
  },
  C: [
    {
      text: 'Customer 9 says there’s a photo on their website.',
      source: 'message 9',
      url: 'https://customer.example/roof',
    },
  ],
  D: [
    {
      source: 'scan-0412.pdf',
      reason: 'The page is too dark to read.',
      next_step: 'Ask for a new scan.',
      raw_content: 'R..f  Harb.. Str..t',
    },
  ],
})
