import {
  isObjectWithFields,
  parseNumericId,
  toArrayOrEmpty,
  toTextOrEmpty,
  type Fields,
} from '../../../../lib/read.ts'
import { isAppOrServiceUrl } from '../links/addresses.ts'
import { formatExportCounts } from './exportCounts.ts'

/** The data that a run has collected from the user's emails. */
export type ExportResults = GradedResults | PlainResults

/** Results that are graded by how reliable they are. */
export interface GradedResults {
  isGraded: true
  verified: Fields
  unverified: Fields
  reported: Fields[]
  failed: Fields[]
  artifacts: Download[]
}

interface PlainResults {
  isGraded: false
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

export const readExportResults = (run: Fields, isComplete: boolean): ExportResults =>
  isObjectWithFields(run['sections'])
    ? readGradedResults(run['sections'])
    : readPlainResults(run, isComplete)

function readGradedResults(sections: Fields): GradedResults {
  const getSectionOrEmptyObject = (name: string) =>
    isObjectWithFields(sections[name]) ? sections[name] : {}
  const verified = getSectionOrEmptyObject('A')
  return {
    isGraded: true,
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

function readPlainResults(run: Fields, isComplete: boolean): PlainResults {
  return {
    isGraded: false,
    countSummary: formatExportCounts(run, isComplete),
    error: toTextOrEmpty(run['error']),
    failures: toArrayOrEmpty<unknown>(run['failures']).filter(isObjectWithFields),
    files: isComplete ? readExportedFiles(run) : null,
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
