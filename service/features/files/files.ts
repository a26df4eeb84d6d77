/*
 * Holds the library of uploaded and created files in one table and serves it through endpoints for
 * listing, previewing, downloading, renaming, archiving and indexing. Setup fills the table from
 * the samples, registers the endpoints, adds two dashboard sections and returns the table, so that
 * other features work on the same files. Whether a file is ready for questions isn't stored:
 * `getFileReadingState` works it out from the job in `reading` and the file name, for the file
 * list as well as for the metadata.
 */
import { formatDateAndTime, dateTimeFromNow } from '../../company/dates.ts'
import { POSTER } from '../../company/photo.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import { createDownloadResponse } from '../../world/download.ts'
import type { Job } from '../../world/job.ts'
import { createMediaResponse } from '../../world/media.ts'
import { paginate } from '../../world/paging.ts'
import { matchesFilter, matchesSearch } from '../../world/search.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import conversations from '../chat/conversations.ts'
import dashboard from '../home/dashboard.ts'
import { getFileTypeGroups, canExtractTextFromFile } from './groups.ts'
import { SAMPLES } from './sample.ts'

export interface StoredFile {
  id: number
  content: File
  created_at: string
  title: string | null
  description: string | null
  origin: 'uploads' | 'outputs'
  archived: boolean
  status: 'stored' | 'quarantined'
  /**
   * The job that reads the file. Until it has ended, the service can't answer questions about the
   * file.
   */
  reading: Pick<Job, 'state'> | null
  /**
   * Whether the service can use the whole text of the file to answer questions, or can only search
   * for parts of it.
   */
  index: 'whole' | 'parts'
  review: { id: number; status: string; risk: string; findings: number } | null
  /** Identifies files that were created together. */
  group: string | null
  /** Identifies a generated page. The files of all its versions have the same value. */
  series: string | null
  /**
   * Ids of the files this one was made from. The link is stored on this side alone; the reverse is
   * found by searching all files.
   */
  madeFrom: number[]
  /**
   * `inUse` lists the reasons why the file can't be deleted. `mentions` lists conversations and
   * other places that would lose access to the file.
   */
  inUse: string[]
  mentions: string[]
}

const PAGE_SIZE = 12
const INDEXING_MS = 1200
const MINUTE_MS = 60_000

/**
 * Endpoints for all uploaded and created files. To see an error message, include "damaged" in the
 * name of a file.
 */
export default function files(world: World): Table<StoredFile> {
  const table = world.table<StoredFile>({
    item: 'file',
    blank: () => ({ ...DEFAULT_FIELDS, created_at: new Date().toISOString() }),
  })
  // Sources are looked up by name among the samples added so far, so a sample has to come after
  // those it lists in `from`; a name that isn't found is skipped. `origin` stands before the
  // spread and can be replaced by the sample, while the fields after it can't.
  for (const { days, from = [], isBeingRead, ...sample } of SAMPLES) {
    const madeFrom = table.all().filter(({ content }) => from.includes(content.name))
    table.add({
      origin: 'uploads',
      ...sample,
      reading: isBeingRead ? world.job(MINUTE_MS, () => {}) : null,
      created_at: dateTimeFromNow(days),
      madeFrom: madeFrom.map(({ id }) => id),
    })
  }

  const toFileReference = ({ id, title, content }: StoredFile) => ({
    id,
    title,
    name: content.name,
    mime: content.type,
  })
  // Ids in `madeFrom` that no longer exist are skipped. If file 7 has `madeFrom` [3], file 3 lists
  // it under `related_outputs`, and file 7 lists file 3 under `related_uploads`.
  const toFileResponse = (file: StoredFile) => ({
    ...toFileReference(file),
    description: file.description,
    size: file.content.size,
    created_at: file.created_at,
    archived: file.archived,
    status: file.status,
    preview_url: `/api/files/${file.id}/preview`,
    document: canExtractTextFromFile(file.content.name) ? getFileReadingState(file) : null,
    review_id: file.review?.id ?? null,
    review_status: file.review?.status ?? null,
    review_risk: file.review?.risk ?? null,
    review_findings: file.review?.findings ?? null,
    generation_group_key: file.group,
    related_uploads: file.madeFrom.flatMap((id) => table.find(id) ?? []).map(toFileReference),
    related_outputs: table
      .all()
      .filter(({ madeFrom }) => madeFrom.includes(file.id))
      .map(toFileReference),
  })

  world.on('GET /api/files', ({ query }) => {
    // Stays unfiltered, because the storage and origin counts describe the whole library,
    // including archived files. A search that matches 2 of 40 files still reports 40.
    const all = table.all()
    const matches = all
      .filter((file) => matchesFileQuery(file, query))
      .toSorted(getFileComparator(query.get('sort')))
    // A file that is requested by its ID comes first on the first page.
    const focus = matches.findIndex(({ id }) => id === Number(query.get('focus_file_id')))
    // An index of -1 means not found, and 0 is already in place. Index 2 turns a, b, c into c, a,
    // b. This has to happen before paging, or the file could end up on a later page.
    if (focus > 0) matches.unshift(...matches.splice(focus, 1))
    const { rows, pagination } = paginate(matches, query, PAGE_SIZE)
    return {
      files: rows.map(toFileResponse),
      pages: pagination.last_page,
      archive_available: true,
      storage: {
        file_count: all.length,
        total_bytes: all.reduce((sum, { content }) => sum + content.size, 0),
      },
      origin_counts: {
        uploads: all.filter(({ origin }) => origin === 'uploads').length,
        outputs: all.filter(({ origin }) => origin === 'outputs').length,
      },
    }
  })
  world.on('POST /api/files/batch-metadata', ({ json }) => {
    const { ids } = json<{ ids: number[] }>()
    if (!ids) throw refuse(422, 'Send the ids of the files.')
    const found = ids.flatMap((id) => table.find(id) ?? [])
    return { files: Object.fromEntries(found.map((file) => [file.id, getFileMetadata(file)])) }
  })

  world.on('GET /api/files/:id/metadata', ({ params }) => getFileMetadata(table.get(params.id)))
  world.on('GET /api/files/:id/preview', ({ params, request }) =>
    createMediaResponse(table.get(params.id).content, request),
  )
  world.on('GET /api/files/:id/download', ({ params }) =>
    createDownloadResponse(table.get(params.id).content),
  )
  world.on('GET /api/files/:id/video-poster', ({ params }) =>
    createVideoPosterResponse(table.get(params.id)),
  )
  world.on('GET /api/files/:id/review-text', async ({ params }) => ({
    content: await extractFileText(table.get(params.id).content),
    truncated: false,
  }))
  world.on('GET /api/files/:id/preview-revisions', ({ params }) => {
    const { id, series } = table.get(params.id)
    // A file without a series gets just itself. The check of `series` is needed because null
    // equals null and would match every other file without one.
    const versions = table
      .all()
      .filter((file) => file.id === id || (series && file.series === series))
    const newestFirst = versions.toSorted(getFileComparator('recent'))
    return {
      versions: newestFirst.map((file) => ({
        ...toFileReference(file),
        created_at: formatDateAndTime(file.created_at),
      })),
    }
  })
  world.on('POST /api/files/save-content', ({ json }) => {
    const { content, language, title } = json<Record<'content' | 'language' | 'title', string>>()
    if (!content) throw refuse(422, 'There’s nothing to save.')
    const type = language === 'html' ? 'text/html' : 'text/plain'
    // The language serves as the extension: “demo” and “html” give demo.html, and without a title
    // it is code.html. No origin is passed to the table, so the default makes the file an output.
    const file = new File([content], `${title || 'code'}.${language}`, { type })
    return { success: true, file_id: table.add({ content: file }).id }
  })

  for (const [field, longest] of [
    ['title', 255],
    ['description', 500],
  ] as const)
    world.on(`PUT /api/files/:id/${field}`, ({ params, json }) => {
      // A missing field counts as empty text, and empty text is stored as null, which brings back
      // the file name as the display name. A title of 255 characters passes, one of 256 is
      // refused.
      const text = json<Record<string, string>>()[field] ?? ''
      if (text.length > longest) throw refuse(422, `Use up to ${longest} characters.`)
      return { success: true, [field]: table.change(params.id, { [field]: text || null })[field] }
    })
  world.on('PUT /api/files/:id/archive', ({ params, json }) => {
    const { archived } = table.change(params.id, { archived: json()['archived'] === true })
    return { success: true, archived }
  })
  world.on('POST /api/files/:id/reindex', ({ params }) => {
    // The new job replaces the old one, so even a file that was ready goes back to “processing”
    // while it runs.
    table.change(params.id, { reading: world.job(INDEXING_MS, () => {}) })
  })

  const { registerSection } = world.use(dashboard)
  // Computed on each call, so the sections show the current files. Archived and quarantined ones
  // are left out.
  const getFilesNewestFirst = () =>
    table
      .all()
      .filter(({ archived, status }) => !archived && status === 'stored')
      .toSorted(getFileComparator('recent'))
      .map(({ id, title, content, origin, review, created_at }) => ({
        id,
        name: title ?? content.name,
        origin: review ? 'reviewed' : origin === 'outputs' ? 'output' : 'uploads',
        created_at,
        preview_url: `/api/files/${id}/preview`,
      }))
  registerSection('files', () => getFilesNewestFirst().slice(0, 6))
  // Reviewed files fall under `outputs` here, even uploaded ones, since that list takes whatever
  // isn't marked “uploads”.
  registerSection('recent_activity', () => {
    const all = getFilesNewestFirst()
    return {
      threads: world
        .use(conversations)
        .getReadableThreads()
        .slice(0, 5)
        .map(({ id, title, updated_at }) => ({ id, title, updated_at })),
      uploads: all.filter(({ origin }) => origin === 'uploads').slice(0, 3),
      outputs: all.filter(({ origin }) => origin !== 'uploads').slice(0, 3),
    }
  })
  return table
}

/**
 * Returns the preview image of a video. All sample videos share one, and uploaded videos have none.
 */
export function createVideoPosterResponse({ content, reading }: StoredFile): Response {
  if (!content.type.startsWith('video/')) throw refuse(404, 'This file isn’t a video.')
  // Tests for a job, not for its state, so a video that has one gets no image even after the job
  // has ended.
  if (reading) throw refuse(404, 'There’s no preview image for this video.')
  return new Response(POSTER, { headers: { 'Content-Type': 'image/jpeg' } })
}

/**
 * Returns whether a file is still being read, couldn't be read, or is ready for questions, with a
 * message for the user.
 */
export function getFileReadingState({ content, reading, index }: StoredFile) {
  // Exactly one of pending, failed and ready is true. A running job hides the failure, so
  // “damaged.pdf” is first processing and then failed. A file without a job isn't pending.
  const pending = reading?.state === 'running'
  const failed = !pending && /damaged/i.test(content.name)
  const ready = !pending && !failed
  const [state, message] = pending
    ? ['processing', 'Quorvin is reading this document.']
    : failed
      ? ['failed', `${content.name} is damaged and can't be read.`]
      : ['ready', 'Quorvin can answer questions about this document.']
  return {
    state,
    message,
    pending,
    failed,
    ready,
    whole_document_ready: ready && index === 'whole',
    targeted_read_ready: ready && canExtractTextFromFile(content.name),
    reindex_allowed: !pending,
  }
}

/**
 * New files count as outputs unless told otherwise. The spread in `blank` passes on the same array
 * objects, so replace these lists rather than push to them.
 */
const DEFAULT_FIELDS: Partial<StoredFile> = {
  title: null,
  description: null,
  origin: 'outputs',
  archived: false,
  status: 'stored',
  reading: null,
  index: 'parts',
  review: null,
  group: null,
  series: null,
  madeFrom: [],
  inUse: [],
  mentions: [],
}

function matchesFileQuery(file: StoredFile, query: URLSearchParams): boolean {
  const { content, origin, archived, title, description } = file
  // The requested file passes whatever the other filters are. A missing parameter becomes 0, which
  // matches no file with a positive id.
  if (Number(query.get('focus_file_id')) === file.id) return true
  const view = query.get('library_view') ?? 'active'
  // An archived file fits the views “all” and “archived”, any other file “all” and “active”. One
  // matching type group is enough.
  return (
    matchesFilter(query, 'origin', origin) &&
    ['all', archived ? 'archived' : 'active'].includes(view) &&
    getFileTypeGroups(content).some((group) => matchesFilter(query, 'mime_group', group)) &&
    matchesSearch(query, content.name, title, description)
  )
}

const getFileDisplayName = ({ title, content }: StoredFile) => title || content.name

function getFileComparator(sort: string | null): (one: StoredFile, other: StoredFile) => number {
  if (sort === 'alpha_asc')
    return (one, other) => getFileDisplayName(one).localeCompare(getFileDisplayName(other))
  if (sort === 'alpha_desc')
    return (one, other) => getFileDisplayName(other).localeCompare(getFileDisplayName(one))
  // Also used for null and unknown values. Files with the same time are ordered by id: 8 comes
  // before 5.
  return (one, other) => other.created_at.localeCompare(one.created_at) || other.id - one.id
}

function getFileMetadata(file: StoredFile) {
  const { id, content, status } = file
  const { pending, failed } = getFileReadingState(file)
  return {
    name: content.name,
    type: content.type,
    size: content.size,
    status: pending ? 'pending' : failed ? 'failed' : status,
    previewUrl: content.type.startsWith('image/') ? `/api/files/${id}/download` : undefined,
  }
}
