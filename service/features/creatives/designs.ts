/*
 * Stores designs with their version history and answers the requests that list, show, save,
 * restore, archive and export them. The main function fills the table with samples and then
 * registers its endpoints. Writes go through the table, whose check refuses unusable documents and
 * whose save function adds a version when the document is replaced. A write to an existing design
 * must name the revision that the client last saw, so an outdated client can't silently overwrite
 * newer work. Pictures are drawn on request, with image files looked up in the files table.
 */
import type { CreativeDocument, DesignPage } from '../../../src/creatives/document/records.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import files, { type StoredFile } from '../files/files.ts'
import { renderDesignPageSvg, readImageForSvg } from './drawing.ts'
import { renderExportFile } from './designExports.ts'
import media from './media.ts'
import { createSampleDesigns } from './sampleDesigns.ts'
import { renderPrototypeHtml } from './screenFlow.ts'

/**
 * The versions run from oldest to newest, and the last one matches revision and document. The save
 * function of the table keeps them in step, so code that edits a design passes a new document and
 * leaves revision and versions alone.
 */
export interface StoredDesign {
  id: number
  revision: number
  archived: boolean
  document: CreativeDocument
  updated_at: string
  versions: { revision: number; created_at: string; document: CreativeDocument }[]
}

const PAGE_SIZE = 50

/**
 * Endpoints for saved designs and all their versions. Other features, such as the documents of
 * companies, use the returned table.
 */
export default function designs(world: World): Table<StoredDesign> {
  const { pictures } = world.use(media)
  const storedFiles = world.use(files)
  const table = world.table<StoredDesign>({
    item: 'design',
    blank: () => ({ archived: false, versions: [], updated_at: new Date().toISOString() }),
    check: { document: getDesignSaveError },
    // Compares documents by identity, not by content, so even an equal copy counts as a new
    // version. A new design has no previous document and gets revision 1, and a new document at
    // revision 4 adds revision 5. The version takes its time from updated_at, so the endpoints set
    // that together with the document.
    save(design, previous) {
      // Only changes to the drawing create a version. Archiving a design doesn't.
      if (design.document === previous?.document) return design
      const { document, updated_at: created_at, versions } = design
      const newRevision = (previous?.revision ?? 0) + 1
      return {
        ...design,
        revision: newRevision,
        versions: [...versions, { revision: newRevision, created_at, document }],
      }
    },
    // Puts the latest change first and, at equal times, the higher id. The times are compared as
    // text, so they need a format that sorts in order of time.
    sort: (one, other) => other.updated_at.localeCompare(one.updated_at) || other.id - one.id,
  })
  createSampleDesigns(pictures).forEach(({ versions, archived = false }, index, all) => {
    // Spaces the samples three days apart, with the last one the most recent. Of five samples, the
    // first gets -15 days and the last -3.
    const days = 3 * (index - all.length)
    // Each version starts from the defaults, not from the version before it. Index 0 is dated
    // 10:20 and index 1 is dated 11:20, and the pattern gives valid hours up to index 9.
    const getSampleVersionFields = (versionIndex: number) => ({
      document: { ...DEFAULT_FIELDS, ...versions[versionIndex] },
      updated_at: dateTimeFromNow(days, `1${versionIndex}:20`),
    })
    // Uses add and change so that samples get their revisions in the same way as saved designs. A
    // sample with four versions ends at revision 4.
    const { id } = table.add({ ...getSampleVersionFields(0), archived })
    for (let step = 1; step < versions.length; step++)
      table.change(id, getSampleVersionFields(step))
  })

  const draw = createPageSvgRenderer(storedFiles)

  world.on('GET /api/creatives/designs', ({ query }) => {
    const archived = query.get('archived') === '1'
    const matches = table.all().filter((design) => design.archived === archived)
    const { rows, pagination } = paginate(matches, query, PAGE_SIZE)
    return { designs: rows.map(getDesignSummary), pagination }
  })
  world.on('GET /api/creatives/designs/:id', ({ params }) => toDesignResponse(table.get(params.id)))
  world.on('GET /api/creatives/designs/:id/thumbnail', async ({ params, query }) => {
    const { document } = getDesignVersion(table.get(params.id), query.get('revision'))
    // `current` is the accepted mockup, and `candidate` a new one that the user hasn't accepted
    // yet.
    const { current, candidate } = (document.interactive ?? {}) as Record<string, { html: string }>
    if (query.get('mockup') === '1') return { html: (current ?? candidate)?.html ?? '' }
    return createSvgResponse(await draw(document))
  })
  world.on('GET /api/creatives/designs/:id/revisions/:revision', ({ params }) => {
    const { id, versions } = table.get(params.id)
    // Needs an exact match, unlike getDesignVersion, which settles for the nearest earlier
    // version.
    const version = versions.find(({ revision }) => revision === Number(params.revision))
    if (!version) throw refuse(404, 'This version no longer exists.')
    return { id, revision: version.revision, document: toDesignDocumentResponse(version) }
  })
  world.on(
    'GET /api/creatives/designs/:id/revisions/:revision/artwork',
    async ({ params, query }) => {
      const { document } = getDesignVersion(table.get(params.id), params.revision)
      // Without a page in the query, Number(null) is 0, which selects the first page.
      return createSvgResponse(await draw(getDesignPage(document, Number(query.get('page')))))
    },
  )

  world.on('GET /api/creatives/designs/:id/prototype', async ({ params }) => {
    const { document } = table.get(params.id)
    if (!document.prototype) throw refuse(404, 'This design doesn’t have a screen flow.')
    return { source: await renderPrototypeHtml(document, draw) }
  })

  const createSaveResponse = (design: StoredDesign, message: string) => ({
    success: true,
    design: toDesignResponse(design),
    message,
  })
  const createUpdatedAtField = () => ({ updated_at: new Date().toISOString() })
  // Guards saving, restoring a version and exporting. The archive endpoint calls getAtRevision
  // itself, since the check for archived designs would make it impossible to bring one back.
  const getUnarchivedDesignAtRevision = (id: string, revision: unknown) => {
    const design = table.getAtRevision(id, revision)
    if (design.archived) throw refuse(409, 'Restore this design from the archive first.')
    return design
  }
  world.on('POST /api/creatives/designs', async ({ json }) => {
    const { document, backup_file_id, editor_version } = json<DesignWrite>()
    requireCurrentEditorVersion(editor_version)
    // A backup file takes precedence over a document in the request. If neither gives a document,
    // the empty object below lets the check of the table refuse it with its own message.
    const found = backup_file_id
      ? await parseDesignBackup(storedFiles.get(backup_file_id).content)
      : document
    const design = table.add({ document: found ?? ({} as CreativeDocument) })
    return createSaveResponse(design, 'Design saved.')
  })
  world.on('POST /api/creatives/designs/:id', ({ params, json }) => {
    const { document, expected_revision, editor_version } = json<DesignWrite>()
    requireCurrentEditorVersion(editor_version)
    const { id } = getUnarchivedDesignAtRevision(params.id, expected_revision)
    if (!document) throw refuse(422, 'There’s nothing to save.')
    const design = table.change(id, { document, ...createUpdatedAtField() })
    return createSaveResponse(design, `Saved as version ${design.revision}.`)
  })
  world.on('POST /api/creatives/designs/:id/restore', ({ params, json }) => {
    const { expected_revision, restore_revision } = json<DesignWrite>()
    const design = getUnarchivedDesignAtRevision(params.id, expected_revision)
    const { document } = getDesignVersion(design, restore_revision)
    // The copy is needed because the table compares documents by identity. Restoring the current
    // version with the same object would add no version and leave the revision unchanged.
    return createSaveResponse(
      table.change(design.id, { document: { ...document }, ...createUpdatedAtField() }),
      '',
    )
  })
  world.on('POST /api/creatives/designs/:id/archive', ({ params, json }) => {
    const { expected_revision, archived } = json<{ expected_revision: number; archived: boolean }>()
    const { id } = table.getAtRevision(params.id, expected_revision)
    // Adds no version, because the document stays the same object. The new updated_at moves the
    // design to the top of its list.
    const { document } = table.change(id, {
      archived: archived === true,
      ...createUpdatedAtField(),
    })
    const message = `“${document.title}” was ${archived ? 'archived' : 'restored to your library'}.`
    return { success: true, message }
  })
  world.on('POST /api/creatives/designs/:id/export', async ({ params, json }) => {
    const { expected_revision, format = '', page = 0 } = json<ExportOrder>()
    const { document } = getUnarchivedDesignAtRevision(params.id, expected_revision)
    const content = await renderExportFile({
      format,
      document,
      page: getDesignPage(document, page),
      draw,
    })
    if (!content)
      throw refuse(422, 'The local service can’t create this format. Choose PDF, PNG, or SVG.')
    return { success: true, file_id: storedFiles.add({ content, origin: 'outputs' }).id }
  })
  return table
}

/**
 * Combines the fields of several endpoints, so a request may contain only some of them even though
 * none is marked as optional.
 */
interface DesignWrite {
  document: CreativeDocument
  backup_file_id: number
  editor_version: number
  expected_revision: number
  restore_revision: number
}

interface ExportOrder {
  expected_revision: number
  format: string
  page: number
}

const EDITOR_VERSION = 7

function requireCurrentEditorVersion(version: unknown): void {
  if (version !== EDITOR_VERSION)
    throw refuse(409, 'This page is out of date. Refresh it, then save.')
}

async function parseDesignBackup(content: File): Promise<CreativeDocument> {
  try {
    // Checks only that the text is JSON. Valid JSON that isn't a design gets as far as the check
    // of the table, which refuses it.
    return JSON.parse(await content.text()) as CreativeDocument
  } catch {
    throw refuse(422, 'This backup can’t be read.')
  }
}

/** Returns why a design can't be saved, or false. */
function getDesignSaveError(document: CreativeDocument | undefined): string | false {
  // This comes first because the later checks read elements and the title, and would throw without
  // a document.
  if (document?.schema !== 'qv_creative_v1' || !Array.isArray(document.elements))
    return 'This design can’t be read.'
  // Counts the document as a page, so 12 pages means up to 11 entries in its pages field.
  const pages = [document, ...(document.pages ?? [])]
  if (pages.length > 12) return 'A design can have up to 12 pages.'
  const objects = pages.flatMap(({ elements }) => elements)
  if (pages.some(({ elements }) => elements.length > 80)) return 'A page can have up to 80 objects.'
  if (!document.title.trim() || document.title.length > 190)
    return 'Give the design a title of up to 190 characters.'
  if (
    pages.some(({ width, height }) => !isBetween(width, 32, 4096) || !isBetween(height, 32, 4096))
  )
    return 'A page’s width and height must be between 32 and 4096 pixels.'
  // Finds the first object outside the limits, which include their end values: a width of 8192
  // passes, while 0 or 8193 fails. An undefined or NaN value fails the comparison and is refused
  // too.
  const isOut = objects.find(
    ({ x, y, width, height }) =>
      !isBetween(x, -4096, 8192) ||
      !isBetween(y, -4096, 8192) ||
      !isBetween(width, 1, 8192) ||
      !isBetween(height, 1, 8192),
  )
  return isOut ? `“${isOut.name}” is too far off the page or too large.` : false
}

const isBetween = (value: number, min: number, max: number) => value >= min && value <= max

const getDesignPage = (document: CreativeDocument, index: number): DesignPage => {
  // Index 0 is the document itself and index 1 is pages[0]. With two further pages, index 3 finds
  // nothing and gives 404.
  const page = index ? document.pages?.[index - 1] : document
  if (!page) throw refuse(404, 'This page no longer exists.')
  return page
}

const createSvgResponse = (svg: string) =>
  new Response(svg, { headers: { 'Content-Type': 'image/svg+xml' } })

const DEFAULT_FIELDS: CreativeDocument = {
  schema: 'qv_creative_v1',
  title: 'Untitled design',
  width: 1080,
  height: 1080,
  background: '#ffffff',
  elements: [],
  brief: '',
  notes: '',
  company_id: null,
  project_id: null,
}

/**
 * Returns the version of a design that a revision number refers to. Without a number, returns the
 * current version.
 */
export function getDesignVersion({ versions, revision }: StoredDesign, requestedRevision: unknown) {
  // Takes the newest version up to the requested number. With versions 1 to 4, a request for 3
  // gives 3 and one for 9 gives 4. A missing, zero or non-numeric value becomes the current
  // revision, and a negative number finds nothing.
  const version = versions.findLast(
    (each) => each.revision <= (Number(requestedRevision) || revision),
  )
  if (!version) throw refuse(404, 'This version no longer exists.')
  return version
}

/**
 * Creates a function that renders pages as SVG. It embeds the data of images, because an SVG image
 * can't load other files.
 */
export const createPageSvgRenderer = (library: Table<StoredFile>) => async (page: DesignPage) => {
  // An image whose file isn't in the library is skipped, so one missing file doesn't stop the page
  // from being drawn.
  const found = page.elements.flatMap((element) =>
    element.type === 'image' ? (library.find(element.file_id) ?? []) : [],
  )
  // Reads the files in parallel. The map has one entry per file id, even if a page shows the same
  // file twice.
  const read = found.map(async ({ id, content }) => [id, await readImageForSvg(content)] as const)
  return renderDesignPageSvg(page, new Map(await Promise.all(read)))
}

/**
 * Formats a time for the app. The service sends the times of designs with a space instead of "T".
 */
const formatSqlDateTime = (time: string) => time.slice(0, 19).replace('T', ' ')

const getDesignSummary = ({ id, revision, document, updated_at }: StoredDesign) => ({
  id,
  title: document.title,
  revision,
  company_id: document.company_id,
  project_id: document.project_id,
  updated_at: formatSqlDateTime(updated_at),
  has_interactive: document.interactive !== undefined,
})

/**
 * Returns the document of a design. For a mockup without a layout, it doesn't include the empty
 * list of elements.
 */
function toDesignDocumentResponse({ document }: Pick<StoredDesign, 'document'>) {
  const { elements, ...page } = document
  return document.interactive && elements.length === 0 ? page : document
}

/**
 * Lists versions newest first. toReversed works on a copy, which matters because getDesignVersion
 * relies on the stored order from oldest to newest.
 */
export const toDesignResponse = (design: StoredDesign) => ({
  id: design.id,
  revision: design.revision,
  archived: design.archived,
  document: toDesignDocumentResponse(design),
  revisions: design.versions.toReversed().map((version) => ({
    revision: version.revision,
    created_at: formatSqlDateTime(version.created_at),
  })),
})
