import { refuse, type Table, type World } from '../world.ts'

export interface StoredFile {
  id: number
  content: File
}

/** Everything that was uploaded or made here. */
export default function files(world: World): Table<StoredFile> {
  const table = world.table<StoredFile>({ item: 'file' })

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

const metadataOf = ({ id, content }: StoredFile) => ({
  name: content.name,
  type: content.type,
  size: content.size,
  previewUrl: content.type.startsWith('image/') ? `/api/files/${id}/download` : undefined,
})
