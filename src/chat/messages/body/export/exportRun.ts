import {
  parseNumericId,
  isObjectWithFields,
  toArrayOrEmpty,
  toTextOrEmpty,
  type Fields,
} from '../../../../lib/read.ts'
import { isAppOrServiceUrl } from '../links/addresses.ts'
import { formatExportCounts, formatMailboxSearchSummary } from './exportCounts.ts'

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
  /** Results that are graded by how reliable they are. Null if the run has `plainResults`. */
  gradedResults: GradedResults | null
  /** Results that aren't graded. Null if the run has `gradedResults`. */
  plainResults: PlainResults | null
}

interface PlainResults {
  /** One-line text with the number of results. */
  countSummary: string
  error: string
  failures: Fields[]
  /** Null until the run is complete. */
  files: ExportedFiles | null
}

interface ExportedFiles {
  /** Explains why the files have this format. */
  formatReason: string
  downloads: Download[]
  table: ExportedTable | null
}

/** The collected data, for display in the conversation. */
export interface ExportedTable {
  columns: string[]
  rows: Fields[]
}

interface Download {
  label: string
  href: string
}

export interface Coverage {
  selection: string
  /** Names of the searched folders. */
  searched: string[]
  skipped: Fields[]
  /** Filters of the search: sender, subjects and dates. */
  metadata: Fields | null
  repeated: number | null
}

export interface GradedResults {
  verified: Fields
  unverified: Fields
  reported: Fields[]
  failed: Fields[]
  artifacts: Download[]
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
  const sections = isObjectWithFields(run['sections']) ? readExportSections(run['sections']) : null
  const searchesWholeMailboxes = run['inline_export_05b'] === true
  return {
    status,
    freshRunId: toTextOrEmpty(run['fresh_run_uuid']),
    title:
      sections && status === 'complete'
        ? 'Saved results and review notes'
        : (TITLES[status] ?? CHECKING),
    summary: toTextOrEmpty(run['summary_05d']),
    resumeScope: toTextOrEmpty(run['resume_scope']),
    canStartFresh: run['can_start_fresh'] === true,
    searchesWholeMailboxes,
    searchSummary: formatMailboxSearchSummary(run, coverage),
    coverage: searchesWholeMailboxes ? coverage : [],
    gradedResults: sections,
    plainResults: sections ? null : readPlainResults(run, status === 'complete'),
  }
}

export const isExportRunning = ({ status }: ExportRun) =>
  status === 'queued' || status === 'running'

function readPlainResults(run: Fields, isComplete: boolean): PlainResults {
  return {
    countSummary: formatExportCounts(run, isComplete),
    error: toTextOrEmpty(run['error']),
    failures: toArrayOrEmpty<unknown>(run['failures']).filter(isObjectWithFields),
    files: isComplete ? readExportedFiles(run) : null,
  }
}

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

function readExportedFiles(run: Fields): ExportedFiles {
  // Runs without `source_collection` always create the same two files. All others choose the formats
  // of their files, and can also have a table.
  if (run['source_collection'] !== true)
    return {
      formatReason: '',
      downloads: [
        ...createDownload('spreadsheet', run['file_id']),
        ...createDownload('CSV', run['submissions_file_id']),
      ],
      table: null,
    }
  const outputs = isObjectWithFields(run['outputs']) ? run['outputs'] : {}
  return {
    formatReason: toTextOrEmpty(run['format_reason']),
    downloads: Object.entries(outputs).flatMap(([format, file]) =>
      isObjectWithFields(file) ? createDownload(format.toUpperCase(), file['id']) : [],
    ),
    table: run['chat'] ? readExportedTable(run) : null,
  }
}

/** Returns an empty list if the file doesn't exist. */
function createDownload(label: string, fileId: unknown): Download[] {
  const id = parseNumericId(fileId)
  return id ? [{ label: `Download ${label}`, href: `/api/files/${id}/download` }] : []
}

const readExportedTable = (run: Fields): ExportedTable => ({
  columns: toArrayOrEmpty<unknown>(run['columns']).map(toTextOrEmpty),
  rows: toArrayOrEmpty<unknown>(run['rows']).filter(isObjectWithFields),
})

function readExportSections(sections: Fields): GradedResults {
  const getSectionOrEmptyObject = (name: string) =>
    isObjectWithFields(sections[name]) ? sections[name] : {}
  const verified = getSectionOrEmptyObject('A')
  return {
    verified,
    unverified: getSectionOrEmptyObject('B'),
    reported: toArrayOrEmpty<unknown>(sections['C']).filter(isObjectWithFields),
    failed: toArrayOrEmpty<unknown>(sections['D']).filter(isObjectWithFields),
    artifacts: toArrayOrEmpty<unknown>(verified['artifacts'])
      .filter(isObjectWithFields)
      .map(({ url, format }) => ({
        label: `Download ${toTextOrEmpty(format).toUpperCase()} · verified file`,
        href: toTextOrEmpty(url),
      }))
      // Remove links that don't lead to the app or its service. The results may contain URLs from
      // emails, which must not be offered as verified files.
      .filter(({ href }) => isAppOrServiceUrl(href)),
  }
}
