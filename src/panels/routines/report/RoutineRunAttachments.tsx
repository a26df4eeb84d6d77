import { useState } from 'react'
import { FilePreview } from '../../../files/index.ts'
import { useLoad } from '../../../kit/data/index.ts'
import { ErrorNotices, List, Row, Section, ServiceDownload } from '../../../kit/ui/index.ts'
import { id, list, number, object, text, type Read } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { request } from '../request.ts'

const readAttachment = object({
  id,
  title: text,
  name: text,
  /** How the run used the file, for example "Compared document". */
  source: text,
  mime: text,
  size: number,
})

/** A document that a run has read or created. */
export type RunAttachment = Read<typeof readAttachment>

interface RoutineRunAttachmentsProps {
  runId: number | string | null | undefined
  /** The files to list. If omitted, the run's files are loaded. */
  suppliedFiles?: readonly object[]
  collapsible?: boolean
  /** Called to open a file. By default, a preview dialog opens. */
  onPreview?: ((file: RunAttachment) => void) | undefined
}

const TITLE = 'Documents & files'

/** Lists the documents that a run has read or created. Renders nothing if there are none. */
export function RoutineRunAttachments(props: RoutineRunAttachmentsProps) {
  const { runId, suppliedFiles, collapsible = false, onPreview } = props
  const [previewedFile, setPreviewedFile] = useState<RunAttachment | null>(null)
  const load = useLoad(['run files', runId], (signal) => loadRoutineRunFiles(runId ?? 0, signal), {
    enabled: !suppliedFiles && Boolean(runId),
  })
  const files = suppliedFiles ? list(readAttachment)(suppliedFiles) : (load.data ?? [])
  // Only tell screen readers that the files are loading. Most runs have none, and visible text
  // would push the report down for a moment.
  if (load.loading)
    return (
      <p role="status" className="qv-hidden-text">
        Loading attachments…
      </p>
    )
  if (files.length === 0 && !load.error) return null
  const openPreview = onPreview ?? setPreviewedFile
  return (
    <Section
      title={collapsible ? `${TITLE} (${files.length})` : TITLE}
      collapsible={collapsible ? 'always' : 'never'}
      hidesTitleFromAssistant
    >
      <ErrorNotices loadState={load} />
      <List aria-label="Result attachments">
        {files.map((file) => (
          <Row
            key={file.id}
            title={file.title || file.name}
            note={[file.source, getFileTypeLabel(file)].filter(Boolean).join(' · ')}
            onOpen={() => openPreview(file)}
            actions={
              <ServiceDownload
                tone="quiet"
                size="small"
                href={path`/api/files/${file.id}/download`}
                aria-label={`Download ${file.title || file.name}`}
              >
                Download
              </ServiceDownload>
            }
          />
        ))}
      </List>
      {previewedFile && <FilePreview file={previewedFile} onClose={() => setPreviewedFile(null)} />}
    </Section>
  )
}

async function loadRoutineRunFiles(
  runId: number | string,
  signal: AbortSignal,
): Promise<readonly RunAttachment[]> {
  const { files } = await request(path`/runs/${runId}/files`, {
    signal,
    errorMessageSources: ['message', 'error'],
    fallbackMessage: 'Could not load attachments.',
    read: object({ files: list(readAttachment) }),
  })
  return files
}

const getFileTypeLabel = ({ mime }: RunAttachment) =>
  mime === 'application/pdf' ? 'PDF' : mime.startsWith('image/') ? 'Image' : 'File'
