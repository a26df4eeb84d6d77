import { createClient, type ErrorText } from '../../lib/http.ts'
import { flag, list, number, record } from '../../lib/read.ts'
import { readFile, type FileRecord } from '../fileRecord.ts'

/** Which files the user wants to see. Another question is another request. */
export interface FileQuery {
  sort: FileSort
  /** From 1. */
  page: number
  origin: FileOrigin
  libraryView: 'active' | 'archived' | 'all'
  /** A group of file types, such as "pdf" or "image_png". */
  type: string
  search: string
  /** A file that the page has to hold. */
  focusFileId: number | null
}

/** What the user has stored, and what the assistant has made. */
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
  /** Of all stored files, whatever is listed. */
  storage: { file_count: number; total_bytes: number }
  originCounts: { uploads: number; outputs: number }
}

/** Before the first answer. */
export const NO_FILES: FileListPage = {
  files: [],
  pages: 1,
  // Nearly everybody has an archive, whose filter would push the others aside if it came later.
  archiveAvailable: true,
  storage: { file_count: 0, total_bytes: 0 },
  originCounts: { uploads: 0, outputs: 0 },
}

const request = createClient({ fallback: (status) => `HTTP ${status}` })

const readPage = record({
  files: list(readFile),
  pages: number,
  archive_available: flag,
  storage: record({ file_count: number, total_bytes: number }),
  origin_counts: record({ uploads: number, outputs: number }),
})

/** What the query leaves out is the service's to choose. */
export async function loadFiles(
  query: Partial<FileQuery>,
  signal: AbortSignal,
  errors: readonly ErrorText[] = [],
): Promise<FileListPage> {
  const answer = await request('/api/files', {
    signal,
    errors,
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
    files: answer.files,
    pages: Math.max(1, answer.pages),
    archiveAvailable: answer.archive_available,
    storage: answer.storage,
    originCounts: answer.origin_counts,
  }
}

/** Files that were made in one go stand together, where the first of them stands. */
export function groupGenerated(files: readonly FileRecord[]): FileRecord[] {
  const groups = new Map<unknown, FileRecord[]>()
  for (const file of files) {
    const group = file.generation_group_key || file
    groups.set(group, [...(groups.get(group) ?? []), file])
  }
  return [...groups.values()].flat()
}

/** The files of the page that were made in one go with this one, itself among them. */
export const madeTogether = (files: readonly FileRecord[], file: FileRecord): FileRecord[] =>
  file.generation_group_key
    ? files.filter((other) => other.generation_group_key === file.generation_group_key)
    : [file]
