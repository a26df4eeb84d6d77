import type { World } from '../world.ts'

const MB = 1024 * 1024
const EXTENSIONS =
  'pdf doc docx xls xlsx csv ppt pptx txt md html json png jpg jpeg gif webp heic mp3 m4a wav mp4 mov zip'

export default function files(world: World) {
  world.on('GET /api/files/upload-policy', () => UPLOAD_POLICY)
}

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
