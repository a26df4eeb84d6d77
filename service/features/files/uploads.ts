import { fileNameExtension } from '../../../src/files/upload/extensions.ts'
import { refuse, type World } from '../../world/world.ts'
import files, { getFileReadingState, type StoredFile } from './files.ts'

const PREPARING_MS = 1200

/**
 * Endpoints for uploading files, immediately or as drafts for a message that the user is still
 * writing. To see an error message, include "damaged" in the name of a file: it is stored, but
 * can't be read.
 */
export default function uploads(world: World) {
  const storedFiles = world.use(files)
  /**
   * Ids of uploaded files whose message wasn't sent yet. The keys are tokens that the app has
   * generated.
   */
  const drafts = new Map<string, number>()

  function storeUpload(content: File): StoredFile {
    const { extensions } = UPLOAD_POLICY.formats
    if (content.size === 0) throw refuse(422, { error: `${content.name} is empty.` })
    if (!extensions.includes(fileNameExtension(content.name)))
      throw refuse(422, { error: `${content.name} is not a supported file type.` })
    const reading = world.job(PREPARING_MS, () => {})
    return storedFiles.add({ content, origin: 'uploads', reading })
  }

  const toUploadResponse = (file: StoredFile) => {
    const document = getFileReadingState(file)
    return {
      id: file.id,
      name: file.content.name,
      status: document.pending ? 'pending' : 'stored',
      status_url: `/chat/file/${file.id}/status`,
      document,
    }
  }

  world.on('GET /api/files/upload-policy', ({ query }) =>
    query.get('surface') === 'chat_import' ? CHAT_IMPORT_POLICY : UPLOAD_POLICY,
  )

  world.on('POST /chat/upload', ({ form, files }) => {
    const sent = requireUploadedFiles(files('files[]'))
    if (!form.get('surface')) throw refuse(422, { error: 'Enter the source of the files.' })
    return { ok: true, files: sent.map(storeUpload).map(toUploadResponse) }
  })
  world.on('GET /chat/file/:id/status', ({ params }) => {
    const { document, status } = toUploadResponse(storedFiles.get(params.id))
    return { document, file: { status: document.failed ? 'error' : status } }
  })

  world.on('POST /chat/upload/draft', ({ form, files }) => {
    const token = form.get('draft_token')
    const [sent] = requireUploadedFiles(files('files[]'))
    if (typeof token !== 'string' || !token) throw refuse(422, { error: 'Give the draft a name.' })
    const file = storedFiles.find(drafts.get(token)) ?? storeUpload(sent!)
    drafts.set(token, file.id)
    return { files: [toUploadResponse(file)] }
  })
  world.on('GET /chat/upload/draft/:token', ({ params }) => {
    const file = storedFiles.find(drafts.get(params.token))
    return file ? { file: toUploadResponse(file) } : {}
  })
  world.on('DELETE /chat/upload/draft/:token', ({ params }) => {
    const id = drafts.get(params.token)
    if (id && storedFiles.find(id)) storedFiles.remove(id)
    drafts.delete(params.token)
  })
}

function requireUploadedFiles(uploadedFiles: File[]): File[] {
  if (uploadedFiles.length === 0) throw refuse(422, { error: 'Choose a file first.' })
  return uploadedFiles
}

const MB = 1024 * 1024
const EXTENSIONS =
  'pdf doc docx xls xlsx csv ppt pptx txt md html json png jpg jpeg gif webp heic svg mp3 m4a wav mp4 mov webm zip stl qvdesign'.split(
    ' ',
  )

const UPLOAD_POLICY = {
  limits: {
    max_files: 10,
    max_each_bytes: 25 * MB,
    max_total_bytes: 100 * MB,
    max_each_bytes_by_extension: { mp4: 100 * MB, mov: 100 * MB, webm: 100 * MB },
  },
  formats: {
    extensions: EXTENSIONS,
    accept: EXTENSIONS.map((extension) => `.${extension}`).join(','),
  },
  messages: {
    too_many_files: 'Attach up to 10 files.',
    unsupported_extension: 'This file type is not supported.',
    file_size_exceeded: 'This file is empty or larger than 25 MB.',
    aggregate_size_exceeded: 'Attachments can be up to 100 MB in total.',
  },
  labels: { summary: 'Up to 10 files of 25 MB each, 100 MB together' },
  preview: {
    max_text_bytes: 2 * MB,
    max_text_label: '2 MB',
    max_pdf_bytes: 25 * MB,
    max_pdf_label: '25 MB',
  },
  lifecycle: {
    upload_on_select: true,
    file_binding_supported: true,
    async_ingestion_enabled: true,
  },
}

/**
 * Limits for files from which users import conversations. Such a file can contain the conversations
 * of several years.
 */
const CHAT_IMPORT_POLICY = {
  limits: { max_files: 1, max_each_bytes: 500 * MB, max_total_bytes: 500 * MB },
  formats: { extensions: ['json', 'zip'], accept: '.json,.zip' },
  messages: {
    unsupported_extension: 'Please upload a .json or .zip file.',
    file_size_exceeded: 'This export is empty or larger than 500 MB.',
  },
  labels: { summary: 'One export of up to 500 MB' },
}
