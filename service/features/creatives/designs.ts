import type { CreativeDocument, DesignPage } from '../../../src/creatives/document/records.ts'
import { daysFromNow } from '../../company/dates.ts'
import { pageOf } from '../../world/paging.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import files, { type StoredFile } from '../files/files.ts'
import { drawPage } from './drawing.ts'
import media from './media.ts'
import { sampleDesigns } from './sampleDesigns.ts'

export interface StoredDesign {
  id: number
  revision: number
  archived: boolean
  document: CreativeDocument
  updated_at: string
  versions: { revision: number; created_at: string; document: CreativeDocument }[]
}

const PAGE = 50

/** Saved designs with all their versions. Documents and projects show the same ones. */
export default function designs(world: World): Table<StoredDesign> {
  const { pictures } = world.use(media)
  const library = world.use(files)
  const table = world.table<StoredDesign>({
    item: 'design',
    revision: true,
    blank: () => ({ archived: false, versions: [], updated_at: new Date().toISOString() }),
    save(design, known) {
      if (design.document === known?.document) return design
      const { document, updated_at: created_at, versions } = design
      const revision = (known?.revision ?? 0) + 1
      return { ...design, versions: [...versions, { revision, created_at, document }] }
    },
    sort: (one, other) => other.updated_at.localeCompare(one.updated_at) || other.id - one.id,
  })
  sampleDesigns(pictures).forEach((sample, place, all) =>
    table.add({
      document: { ...BLANK, ...sample },
      updated_at: daysFromNow(2 * (place - all.length)),
    }),
  )

  world.on('GET /api/creatives/designs', ({ query }) => {
    const archived = query.get('archived') === '1'
    const found = table.all().filter((design) => design.archived === archived)
    const { rows, pagination } = pageOf(found, query, PAGE)
    return { designs: rows.map(summaryOf), pagination }
  })
  world.on('GET /api/creatives/designs/:id', ({ params }) => answerOf(table.get(params.id)))
  world.on('GET /api/creatives/designs/:id/thumbnail', async ({ params, query }) => {
    const { document } = versionOf(table.get(params.id), query.get('revision'))
    const picture = drawPage(document, await picturesIn(document, library))
    return new Response(picture, { headers: { 'Content-Type': 'image/svg+xml' } })
  })
  return table
}

const BLANK: CreativeDocument = {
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

/** The state of a design at one of its revisions, or as it is now. */
export function versionOf({ versions, revision }: StoredDesign, wanted: unknown) {
  const version = versions.findLast((each) => each.revision <= (Number(wanted) || revision))
  if (!version) throw refuse(404, 'There is no such version.')
  return version
}

/** A picture within a picture loads nothing, so it brings its data. */
async function picturesIn({ elements }: DesignPage, library: Table<StoredFile>) {
  const found = elements.flatMap((element) =>
    element.type === 'image' ? (library.find(element.file_id) ?? []) : [],
  )
  const read = found.map(async ({ id, content }) => {
    const bytes = Buffer.from(await content.arrayBuffer())
    return [id, `data:${content.type};base64,${bytes.toString('base64')}`] as const
  })
  return new Map(await Promise.all(read))
}

/** Its times are written as the service writes them: with a space. */
const timestamp = (time: string) => time.slice(0, 19).replace('T', ' ')

const summaryOf = ({ id, revision, document, updated_at }: StoredDesign) => ({
  id,
  title: document.title,
  revision,
  company_id: document.company_id,
  project_id: document.project_id,
  updated_at: timestamp(updated_at),
  has_interactive: document.interactive !== undefined,
})

const answerOf = ({ id, revision, archived, document, versions }: StoredDesign) => ({
  id,
  revision,
  archived,
  document,
  revisions: versions.toReversed().map((version) => ({
    revision: version.revision,
    created_at: timestamp(version.created_at),
  })),
})
