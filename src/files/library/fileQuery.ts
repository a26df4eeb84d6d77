import { createHttpClient } from '../../lib/http.ts'
import type { ErrorTextSource } from '../../lib/errorResponses.ts'
import { flag, list, number, object } from '../../lib/read.ts'
import { readFileRecord, type FileRecord } from '../fileRecord.ts'

/** Filters, sort order and page of the list of stored files. Each change causes another request. */
export interface FileQuery {
  sort: FileSort
  /** Number of the requested page, starting at 1. */
  page: number
  origin: FileOrigin
  libraryView: 'active' | 'archived' | 'all'
  /** A group of file types, such as "pdf" or "image_png". */
  type: string
  search: string
  /** ID of a file that the requested page has to contain. */
  focusFileId: number | null
}

/** Where a file comes from: uploads are from the user, and outputs were made by the assistant. */
export type FileOrigin = 'uploads' | 'outputs' | 'all'
type FileSort = 'recent' | 'alpha_asc' | 'alpha_desc'

export const ALL_FILES: FileQuery = {
  sort: 'recent',
  page: 1,
  origin: 'all',
  libraryView: 'active',
  type: 'all',
  search: '',
  focusFileId: null,
}

export interface FileListPage {
  files: readonly FileRecord[]
  pages: number
  archiveAvailable: boolean
  /** Totals for all stored files, whatever the filters are. */
  storage: { file_count: number; total_bytes: number }
  originCounts: { uploads: number; outputs: number }
}

/** An empty list of files, used until the first response arrives. */
export const NO_FILES: FileListPage = {
  files: [],
  pages: 1,
  // Show the archive filter from the start, because almost everyone has archived files. Adding it
  // later would move the other filters.
  archiveAvailable: true,
  storage: { file_count: 0, total_bytes: 0 },
  originCounts: { uploads: 0, outputs: 0 },
}

const request = createHttpClient({ fallbackMessage: (status) => `HTTP ${status}` })

const readPage = object({
  files: list(readFileRecord),
  pages: number,
  archive_available: flag,
  storage: object({ file_count: number, total_bytes: number }),
  origin_counts: object({ uploads: number, outputs: number }),
})

/**
 * Loads a page of stored files. The service has its own defaults for everything that `query` leaves
 * out.
 */
export async function loadFiles(
  query: Partial<FileQuery>,
  signal: AbortSignal,
  errorMessageSources: readonly ErrorTextSource[] = [],
): Promise<FileListPage> {
  const response = await request('/api/files', {
    signal,
    errorMessageSources,
    read: readPage,
    query: {
      sort: query.sort,
      page: query.page,
      origin: query.origin,
      library_view: query.libraryView,
      mime_group: query.type === 'all' ? null : query.type,
      search: query.search || null,
      focus_file_id: query.focusFileId,
    },
  })
  return {
    files: response.files,
    pages: Math.max(1, response.pages),
    archiveAvailable: response.archive_available,
    storage: response.storage,
    originCounts: response.origin_counts,
  }
}
