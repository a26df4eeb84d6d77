import { useState } from 'react'
import { FilePreview } from '../../../files/index.ts'
import { useLoad } from '../../../kit/data/index.ts'
import { Failures, List, Row, Section, ServiceDownload } from '../../../kit/ui/index.ts'
import { id, list, number, record, text, type Read } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { request } from '../routines.ts'

const readAttachment = record({
  id,
  title: text,
  name: text,
  /** Where it comes from in the run. */
  source: text,
  mime: text,
  size: number,
})

/** A document that a run has read or made. */
export type RunAttachment = Read<typeof readAttachment>

interface RoutineRunAttachmentsProps {
  runId: number | string | null | undefined
  /** What is known already needn't be asked for. */
  suppliedFiles?: readonly object[]
  collapsible?: boolean
  /** Shows a file in place of the preview over the page. */
  onPreview?: ((file: RunAttachment) => void) | undefined
}

const TITLE = 'Documents & files'

/** The documents of a run; nothing where it has none. */
export function RoutineRunAttachments(props: RoutineRunAttachmentsProps) {
  const { runId, suppliedFiles, collapsible = false, onPreview } = props
  const [previewed, preview] = useState<RunAttachment | null>(null)
  const load = useLoad(['run files', runId], (signal) => loadFiles(runId ?? 0, signal), {
    when: !suppliedFiles && Boolean(runId),
  })
  const files = suppliedFiles ? list(readAttachment)(suppliedFiles) : (load.data ?? [])
  // Most runs have none, and their report stays where it is.
  if (load.loading)
    return (
      <p role="status" className="qv-hidden-text">
        Loading attachments…
      </p>
    )
  if (files.length === 0 && !load.error) return null
  const show = onPreview ?? preview
  return (
    <Section
      title={collapsible ? `${TITLE} (${files.length})` : TITLE}
      folds={collapsible ? 'always' : 'never'}
      named={false}
    >
      <Failures load={load} />
      <List aria-label="Result attachments">
        {files.map((file) => (
          <Row
            key={file.id}
            title={file.title || file.name}
            note={[file.source, kindOf(file)].filter(Boolean).join(' · ')}
            onOpen={() => show(file)}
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
      {previewed && <FilePreview file={previewed} onClose={() => preview(null)} />}
    </Section>
  )
}

async function loadFiles(
  runId: number | string,
  signal: AbortSignal,
): Promise<readonly RunAttachment[]> {
  const { files } = await request(path`/runs/${runId}/files`, {
    signal,
    errors: ['message', 'error'],
    fallback: 'Could not load attachments.',
    read: record({ files: list(readAttachment) }),
  })
  return files
}

const kindOf = ({ mime }: RunAttachment) =>
  mime === 'application/pdf' ? 'PDF' : mime.startsWith('image/') ? 'Image' : 'File'
