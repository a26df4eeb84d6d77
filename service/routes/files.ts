import { refuse, type Table, type World } from '../world.ts'

export interface StoredFile {
  id: number
  content: File
}

/** Everything that was uploaded or made here. */
export default function files(world: World): Table<StoredFile> {
  const table = world.table<StoredFile>({ item: 'file' })

  world.on('GET /api/files/upload-policy', () => UPLOAD_POLICY)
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

const MB = 1024 * 1024
const EXTENSIONS =
  'pdf doc docx xls xlsx csv ppt pptx txt md html json png jpg jpeg gif webp heic svg mp3 m4a wav mp4 mov zip'

const UPLOAD_POLICY = {
  limits: {
    max_files: 10,
    max_each_bytes: 25 * MB,
    max_total_bytes: 100 * MB,
    max_each_bytes_by_extension: { mp4: 100 * MB, mov: 100 * MB },
  },
  formats: { extensions: EXTENSIONS.split(' ') },
  messages: {
    too_many_files: 'Attach at most 10 files.',
    unsupported_extension: 'is not a supported file type.',
    file_size_exceeded: 'is empty or larger than 25 MB.',
    aggregate_size_exceeded: 'would take the attachments over 100 MB.',
  },
  labels: { summary: 'Up to 10 files of 25 MB each, 100 MB together' },
  preview: {
    max_text_bytes: 2 * MB,
    max_text_label: '2 MB',
    max_pdf_bytes: 25 * MB,
    max_pdf_label: '25 MB',
  },
  lifecycle: {
    upload_on_select: false,
    file_binding_supported: false,
    async_ingestion_enabled: false,
  },
}
