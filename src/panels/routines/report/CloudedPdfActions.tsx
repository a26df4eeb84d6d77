import { useActionRunner, useLoad, usePoll } from '../../../kit/data/index.ts'
import { Button, ErrorNotices, ServiceDownload } from '../../../kit/ui/index.ts'
import { id, optional, object, text } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { request } from '../request.ts'
import '../routines.css'

const idempotentRequest = createIdempotentClient(request)

const readStatus = object({
  status: text,
  /** ID of the created PDF, or null until it exists. */
  file_id: optional(id),
  message: text,
  evidence_status: text,
})

interface CloudedFile {
  id: number
  name: string
  mime: string
  size: number
  direction: 'output'
}

interface CloudedPdfActionsProps {
  runId: number | string
  onPreview: (file: CloudedFile) => void
}

const PENDING = new Set([
  'queued',
  'processing',
  'resolving_anchors',
  'drawing_clouds',
  'building_comment_log',
  'storing',
])

const START_LABELS: Record<string, string | undefined> = {
  not_requested: 'Generate clouded PDF',
  idle: 'Generate clouded PDF',
  failed: 'Retry clouded PDF',
  stale: 'Regenerate clouded PDF',
}

/**
 * Creates and opens the clouded PDF of a comparison: the checked document with clouds drawn around
 * the deviations.
 */
export function CloudedPdfActions({ runId, onPreview }: CloudedPdfActionsProps) {
  const action = useActionRunner()
  const load = useLoad(['clouded pdf', runId], (signal) => loadCloudedPdfStatus(runId, signal))
  const { status = '', file_id, message, evidence_status } = load.data ?? {}
  const isPending = PENDING.has(status)
  usePoll(load.reload, { everyMs: 3000, enabled: isPending && !load.error })

  const requestCloudedPdf = () =>
    action.run('start', async () => {
      await idempotentRequest.create(path`/runs/${runId}/annotate-target`, {
        ...ERROR_OPTIONS,
        json: { force: false },
        // While `identity` stays the same, another click repeats the previous request. It changes
        // once the PDF has failed or is outdated, so that the next click sends a new request.
        identity: [status, file_id],
      })
      await load.reload()
    })
  const isStaleWithoutEvidence = status === 'stale' && evidence_status === 'failed'
  const startLabel = isStaleWithoutEvidence ? undefined : START_LABELS[status]
  return (
    <div className="qv-routine-tools" role="group" aria-label="Clouded PDF actions">
      {status === 'completed' && file_id ? (
        <>
          <Button icon="view" onClick={() => onPreview({ ...CLOUDED_FILE, id: file_id })}>
            Clouded PDF
          </Button>
          <ServiceDownload href={path`/api/routines/runs/${runId}/annotated-target.pdf`}>
            Download clouded PDF
          </ServiceDownload>
        </>
      ) : isPending ? (
        <span role="status">{message || 'Preparing clouded PDF…'}</span>
      ) : startLabel ? (
        <Button icon="file" busy={action.busy} onClick={() => void requestCloudedPdf()}>
          {action.busy ? 'Preparing…' : startLabel}
        </Button>
      ) : (
        message && <small>{message}</small>
      )}
      <ErrorNotices loadState={load} actionRunner={action} />
    </div>
  )
}

const CLOUDED_FILE = {
  name: 'Clouded target PDF.pdf',
  mime: 'application/pdf',
  size: 0,
  direction: 'output',
} as const

const ERROR_OPTIONS = {
  errorMessageSources: ['message', 'error'],
  fallbackMessage: 'Could not load the clouded PDF.',
} as const

const loadCloudedPdfStatus = (runId: number | string, signal: AbortSignal) =>
  request(path`/runs/${runId}/annotate-target/status`, {
    ...ERROR_OPTIONS,
    read: readStatus,
    signal,
  })
