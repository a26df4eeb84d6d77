import { daysFromNow } from '../dates.ts'
import { PICTURE } from '../assistant/samples.ts'
import { refuse, type Table, type World } from '../world.ts'

export interface StoredFile {
  id: number
  content: File
  created_at: string
}

/** Everything that was uploaded or made here. */
export default function files(world: World): Table<StoredFile> {
  const table = world.table<StoredFile>({
    item: 'file',
    save: (file) => ({ ...file, created_at: file.created_at ?? new Date().toISOString() }),
  })
  for (const [days, name, type, text] of SAMPLES)
    table.add({ content: new File([text], name, { type }), created_at: daysFromNow(days) })

  world.on('GET /api/files', () => ({ files: table.all().toReversed().map(recordOf) }))
  world.on('POST /api/files/batch-metadata', ({ json }) => {
    const { ids } = json<{ ids: number[] }>()
    if (!ids) throw refuse(422, 'Send the ids of the files.')
    const found = ids.flatMap((id) => table.find(id) ?? [])
    return { files: Object.fromEntries(found.map((file) => [file.id, metadataOf(file)])) }
  })
  world.on('GET /api/files/:id/preview', ({ params }) => new Response(table.get(params.id).content))
  world.on('POST /api/files/save-content', ({ json }) => {
    const { content, language, title } = json<Record<'content' | 'language' | 'title', string>>()
    if (!content) throw refuse(422, 'There is nothing to save.')
    const file = new File([content], `${title || 'code'}.${language}`, { type: 'text/plain' })
    return { success: true, file_id: table.add({ content: file }).id }
  })
  world.on('GET /api/files/:id/download', ({ params }) => {
    const { content } = table.get(params.id)
    return new Response(content, {
      headers: {
        'Content-Type': content.type || 'application/octet-stream',
        'Content-Disposition': `attachment; filename*=UTF-8''${encodeURIComponent(content.name)}`,
      },
    })
  })
  return table
}

const recordOf = ({ id, content, created_at }: StoredFile) => ({
  id,
  name: content.name,
  title: null,
  mime: content.type,
  size: content.size,
  created_at,
  preview_url: `/api/files/${id}/preview`,
})

const metadataOf = ({ id, content }: StoredFile) => ({
  name: content.name,
  type: content.type,
  size: content.size,
  previewUrl: content.type.startsWith('image/') ? `/api/files/${id}/download` : undefined,
})

/** From the oldest on. */
const SAMPLES: [days: number, name: string, type: string, text: string][] = [
  [-12, 'insurance-2026.txt', 'text/plain', 'Policy 4417: roofing and gutters, up to 40 feet.'],
  [-5, 'crew-plan.csv', 'text/csv', 'day,street\nMonday,Oak Lane\nTuesday,Harbor Street'],
  [-1, 'harbor-street.svg', 'image/svg+xml', PICTURE],
]
