import { plural } from '../../../../lib/text.ts'
import { idOf, isFields, listOf, textOf, type Fields } from '../../../../lib/read.ts'
import { isServiceAddress } from '../links/addresses.ts'

/** A collection of emails into a file, with its progress. */
export interface ExportRun {
  status: string
  /** ID of a newer run that replaces this one. */
  freshRunId: string
  title: string
  summary: string
  /** Number of results, in one line. */
  counts: string
  /** How much was searched, in one line. */
  searched: string
  error: string
  resumeScope: string
  canStartFresh: boolean
  /** The run searches whole mailboxes and can be canceled while it's paused. */
  isInline: boolean
  coverage: Coverage[]
  /** Why the files have this format. */
  formatReason: string
  downloads: Download[]
  table: { columns: string[]; rows: Fields[] } | null
  failures: Fields[]
  /** Verified and graded results, which replace most of the fields above. */
  sections: Sections | null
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

export interface Sections {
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

export function readExportRun(answer: unknown): ExportRun {
  const run = isFields(answer) ? answer : {}
  const status = textOf(run['status'])
  const coverage = listOf<unknown>(run['mailbox_coverage']).filter(isFields).map(readCoverage)
  const sections = isFields(run['sections']) ? readSections(run['sections']) : null
  const isInline = run['inline_export_05b'] === true
  return {
    status,
    freshRunId: textOf(run['fresh_run_uuid']),
    title:
      sections && status === 'complete'
        ? 'Saved results and review notes'
        : (TITLES[status] ?? CHECKING),
    summary: textOf(run['summary_05d']),
    counts: countLine(run, status),
    searched: searchedLine(run, coverage),
    error: textOf(run['error']),
    resumeScope: textOf(run['resume_scope']),
    canStartFresh: run['can_start_fresh'] === true,
    isInline,
    coverage: isInline ? coverage : [],
    formatReason: run['source_collection'] === true ? textOf(run['format_reason']) : '',
    downloads: readDownloads(run),
    table: readTable(run),
    failures: listOf<unknown>(run['failures']).filter(isFields),
    sections,
  }
}

export const isWorking = (run: ExportRun | null) =>
  run === null || run.status === 'queued' || run.status === 'running'

function countLine(run: Fields, status: string): string {
  const number = (value: unknown) => Number(value) || 0
  const isComplete = status === 'complete'
  if (number(run['scanned']) === 0 && !isComplete) return ''
  const review = number(run['needs_review'])
  const suffix = review > 0 ? ` · ${review} need review` : ''
  const counts = run['counts']
  if (!isFields(counts))
    return (
      (isComplete
        ? `${number(run['matched'])} matching emails included`
        : `${number(run['scanned'])} items checked; ${number(run['matched'])} matches saved so far`) +
      suffix
    )
  const part = (field: string, words: string) => `${number(counts[field])} ${words}`
  const parts = isComplete
    ? [
        part('matched', 'matched'),
        part('read', 'read'),
        part('rows', 'rows'),
        part('failed', 'flagged'),
        part('skipped', 'skipped'),
        part('duplicates', 'possible duplicates (kept)'),
      ]
    : [part('matched', 'matches found'), part('read', 'read so far'), part('failed', 'flagged')]
  return parts.join(' · ') + suffix
}

function searchedLine(run: Fields, coverage: Coverage[]): string {
  const folders = coverage.reduce((sum, { searched }) => sum + searched.length, 0)
  return `${Number(run['scanned']) || 0} messages checked · ${plural(folders, 'folder')} searched`
}

function readCoverage(entry: Fields): Coverage {
  const labels = isFields(entry['labels']) ? entry['labels'] : {}
  const repeated = entry['gmail_repeated_05b']
  return {
    selection: textOf(entry['selection']),
    searched: listOf<unknown>(entry['searched']).map((id) => {
      const name = textOf(id)
      return (Object.hasOwn(labels, name) && textOf(labels[name])) || name
    }),
    skipped: listOf<unknown>(entry['skipped']).filter(isFields),
    metadata: isFields(entry['metadata']) ? entry['metadata'] : null,
    repeated: typeof repeated === 'number' ? repeated : null,
  }
}

function readDownloads(run: Fields): Download[] {
  const download = (label: string, value: unknown) => {
    const id = idOf(value)
    return id ? [{ label: `Download ${label}`, href: `/api/files/${id}/download` }] : []
  }
  if (run['source_collection'] !== true)
    return [
      ...download('spreadsheet', run['file_id']),
      ...download('CSV', run['submissions_file_id']),
    ]
  const outputs = isFields(run['outputs']) ? run['outputs'] : {}
  return Object.entries(outputs).flatMap(([format, file]) =>
    isFields(file) ? download(format.toUpperCase(), file['id']) : [],
  )
}

function readTable(run: Fields): ExportRun['table'] {
  if (run['source_collection'] !== true || !run['chat']) return null
  return {
    columns: listOf<unknown>(run['columns']).map(textOf),
    rows: listOf<unknown>(run['rows']).filter(isFields),
  }
}

function readSections(sections: Fields): Sections {
  const fields = (name: string) => (isFields(sections[name]) ? sections[name] : {})
  const verified = fields('A')
  return {
    verified,
    unverified: fields('B'),
    reported: listOf<unknown>(sections['C']).filter(isFields),
    failed: listOf<unknown>(sections['D']).filter(isFields),
    artifacts: listOf<unknown>(verified['artifacts'])
      .filter(isFields)
      .map(({ url, format }) => ({
        label: `Download ${textOf(format).toUpperCase()} · verified file`,
        href: textOf(url),
      }))
      // Results may contain URLs from emails. Only files of the service are offered as verified.
      .filter(({ href }) => isServiceAddress(href)),
  }
}
