/*
 * Loads a PDF as a blob, checks its size and first bytes, and shows it through an object URL.
 * There are two views, which share that URL and the zoom: PdfPages, which can be dragged, and the
 * browser's own viewer in an iframe. If PdfPages reports an error, the iframe takes over where the
 * browser can embed PDFs. Otherwise, a notice with a retry button appears.
 */
import { useState, type ReactNode } from 'react'
import { getUploadPolicy } from '../../files/index.ts'
import { useLoad, useObjectUrl } from '../../kit/data/index.ts'
import {
  Button,
  canDisplayPdf,
  IconButton,
  Notice,
  PdfPages,
  ServiceDownload,
  Skeleton,
} from '../../kit/ui/index.ts'
import { createHttpClient } from '../../lib/http.ts'
import { readBodyWithinLimit } from '../../lib/readBodyWithinLimit.ts'

interface AnnotatedPdfViewerProps {
  url: string
  downloadUrl: string
  /** Controls at the start of the toolbar. */
  leadingTools: ReactNode
}

/**
 * Both limits are a whole number of steps away from 100, so zooming from "Fit" reaches exactly 50
 * after two steps and 400 after twelve.
 */
const MIN_ZOOM_PERCENT = 50
const MAX_ZOOM_PERCENT = 400
const ZOOM_STEP = 25

/**
 * Copy of the reviewed PDF in which the service has drawn revision clouds (wavy outlines) around
 * the clauses with findings, and added a list of the comments.
 */
export function AnnotatedPdfViewer({ url, downloadUrl, leadingTools }: AnnotatedPdfViewerProps) {
  // The address is part of the key, so that another address doesn't share this file's entry.
  const file = useLoad(['clouded-pdf', url], (signal) => loadPdf(url, signal))
  const objectUrl = useObjectUrl(file.data)
  // The buttons count "fit" as 100 percent, but it is a separate state: zooming in from it gives
  // 125, and zooming out again gives 100, which shows "100%" instead of "Fit" and no longer adapts
  // to the width in the iframe.
  const [zoom, setZoom] = useState<'fit' | number>('fit')
  const [usesDrawingView, setUsesDrawingView] = useState(true)
  // Set only if PdfPages fails and there is no iframe to fall back on. It concerns displaying the
  // file, not loading it.
  const [hasFailed, setFailed] = useState(false)
  const percent = zoom === 'fit' ? 100 : zoom
  const canEmbed = canDisplayPdf()
  // If reloading fails, keep showing the PDF that has already loaded instead of the error.
  const error = hasFailed ? 'The PDF could not be displayed.' : file.data ? null : file.error
  // The object URL can still exist after a display failure, so the error is checked too.
  // Otherwise, the failed view would stay next to the notice.
  const canShowPdf = objectUrl && !error
  const retryLoadingPdf = () => {
    setFailed(false)
    // `hasFailed` still has its value from this render here. After a display failure the file is
    // already loaded, so clearing the flag is enough to mount PdfPages again. Only a loading error
    // needs another request.
    if (!hasFailed) void file.reload()
  }
  return (
    <>
      <div className="qv-review-tools">
        {leadingTools}
        <span className="qv-document-gap" />
        <IconButton
          icon={<span>−</span>}
          label="Zoom PDF out"
          disabled={!objectUrl || percent <= MIN_ZOOM_PERCENT}
          onClick={() => setZoom(Math.max(MIN_ZOOM_PERCENT, percent - ZOOM_STEP))}
        />
        <Button tone="quiet" size="small" disabled={!objectUrl} onClick={() => setZoom('fit')}>
          Fit width
        </Button>
        <IconButton
          icon="add"
          label="Zoom PDF in"
          disabled={!objectUrl || percent >= MAX_ZOOM_PERCENT}
          onClick={() => setZoom(Math.min(MAX_ZOOM_PERCENT, percent + ZOOM_STEP))}
        />
        <output>{zoom === 'fit' ? 'Fit' : `${zoom}%`}</output>
        {canShowPdf && <small>{usesDrawingView ? 'Drag to pan' : 'PDF viewer'}</small>}
        {canShowPdf && canEmbed && (
          <Button tone="quiet" size="small" onClick={() => setUsesDrawingView(!usesDrawingView)}>
            {usesDrawingView ? 'Use PDF viewer' : 'Use drawing view'}
          </Button>
        )}
        {downloadUrl && (
          <ServiceDownload
            tone="quiet"
            size="small"
            href={downloadUrl}
            title="Download PDF"
            aria-label="Download PDF"
          />
        )}
      </div>
      {error && (
        <div className="qv-document-state">
          <Notice
            tone="error"
            onRetry={retryLoadingPdf}
            retryLabel="Retry preview"
            retrying={file.refreshing}
          >
            {error}
          </Notice>
        </div>
      )}
      {!objectUrl && !error && (
        <div className="qv-document-state">
          <Skeleton shape="text" label="Loading PDF…" />
        </div>
      )}
      {canShowPdf && usesDrawingView && (
        <PdfPages
          address={objectUrl}
          zoom={zoom}
          isDraggable
          loadingText="Opening drawing…"
          role="region"
          aria-label="Clouded drawing. Drag to pan or use arrow keys."
          onError={() => (canEmbed ? setUsesDrawingView(false) : setFailed(true))}
        />
      )}
      {canShowPdf && !usesDrawingView && (
        // Remount the browser's PDF viewer when the zoom changes, because it only reads these
        // settings once.
        <iframe
          key={zoom}
          title="Clouded PDF"
          src={`${objectUrl}#page=1&${zoom === 'fit' ? 'view=FitH' : `zoom=${zoom}`}&toolbar=0&navpanes=0`}
        />
      )}
    </>
  )
}

const request = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'The PDF is unavailable. Refresh the review and try again.',
})

/**
 * Resolves to a PDF blob or throws an error whose message is meant for the user.
 */
async function loadPdf(url: string, signal: AbortSignal): Promise<Blob> {
  const { preview } = await getUploadPolicy()
  // Asks for the response itself, so that the body can be read below with a size limit.
  const response = await request(url, {
    headers: { Accept: 'application/pdf' },
    read: 'response',
    signal,
  })
  // If the policy has no limit, Infinity accepts a file of any size. A missing result is treated
  // as a file over the limit.
  const file = await readBodyWithinLimit(preview?.max_pdf_bytes ?? Infinity, response)
  if (!file)
    throw new Error(
      `This PDF exceeds the ${preview?.max_pdf_label ?? ''} preview limit. Use Download to open the full document.`,
    )
  // PDF files start with these five characters. The check catches, for example, an HTML page that
  // was sent with a success status.
  if ((await file.slice(0, 5).text()) !== '%PDF-')
    throw new Error('The server did not return a PDF. Refresh the review and try again.')
  // A blob URL is served with the type of its blob, and the iframe needs the PDF type to open its
  // viewer.
  return new Blob([file], { type: 'application/pdf' })
}
