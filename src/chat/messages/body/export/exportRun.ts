import {
  isObjectWithFields,
  toArrayOrEmpty,
  toTextOrEmpty,
  type Fields,
} from '../../../../lib/read.ts'
import { formatMailboxSearchSummary } from './exportCounts.ts'
import { readExportResults, type ExportResults } from './exportResults.ts'

/** A run that collects data from the user's emails. */
export interface ExportRun {
  status: string
  /** ID of a newer run that replaces this one. */
  freshRunId: string
  title: string
  summary: string
  /** What is left to read in a paused run, such as "Two folders left to read." */
  resumeScope: string
  /** Whether the button "Start fresh with current defaults" is displayed. */
  canStartFresh: boolean
  /** If true, the run can also be canceled while it's paused. */
  searchesWholeMailboxes: boolean
  /** One-line text that says how much was searched. */
  searchSummary: string
  /** Which mailboxes were searched, and what was skipped. */
  coverage: Coverage[]
  results: ExportResults
}

export interface Coverage {
  selection: string
  /** Names of the searched folders. */
  searched: string[]
  skipped: Fields[]
  /** Filters of the search: sender, subjects and dates. */
  metadata: Fields | null
  /** How often a message was skipped because it had already appeared under another label. */
  repeated: number | null
}

const TITLES: Readonly<Record<string, string>> = {
  queued: 'Preparing your results…',
  running: 'Reading and organizing sources…',
  complete: 'Results ready',
  needs_attention: 'Reading paused',
  cancelled: 'Request cancelled',
}

export const CHECKING = 'Checking progress…'

export function readExportRun(response: unknown): ExportRun {
  const run = isObjectWithFields(response) ? response : {}
  const status = toTextOrEmpty(run['status'])
  const coverage = toArrayOrEmpty<unknown>(run['mailbox_coverage'])
    .filter(isObjectWithFields)
    .map(readMailboxSearchCoverage)
  const results = readExportResults(run, status === 'complete')
  const searchesWholeMailboxes = run['inline_export_05b'] === true
  return {
    status,
    freshRunId: toTextOrEmpty(run['fresh_run_uuid']),
    title:
      results.isGraded && status === 'complete'
        ? 'Saved results and review notes'
        : (TITLES[status] ?? CHECKING),
    summary: toTextOrEmpty(run['summary_05d']),
    resumeScope: toTextOrEmpty(run['resume_scope']),
    canStartFresh: run['can_start_fresh'] === true,
    searchesWholeMailboxes,
    searchSummary: formatMailboxSearchSummary(run, coverage),
    coverage: searchesWholeMailboxes ? coverage : [],
    results,
  }
}

export const isExportRunning = ({ status }: ExportRun) =>
  status === 'queued' || status === 'running'

function readMailboxSearchCoverage(entry: Fields): Coverage {
  const labels = isObjectWithFields(entry['labels']) ? entry['labels'] : {}
  const repeated = entry['gmail_repeated_05b']
  return {
    selection: toTextOrEmpty(entry['selection']),
    searched: toArrayOrEmpty<unknown>(entry['searched']).map((id) => {
      const name = toTextOrEmpty(id)
      return (Object.hasOwn(labels, name) && toTextOrEmpty(labels[name])) || name
    }),
    skipped: toArrayOrEmpty<unknown>(entry['skipped']).filter(isObjectWithFields),
    metadata: isObjectWithFields(entry['metadata']) ? entry['metadata'] : null,
    repeated: typeof repeated === 'number' ? repeated : null,
  }
}
