import { useEffect, useRef, useState, type RefObject } from 'react'
import { useLoad, useObjectUrl } from '../../../kit/data/index.ts'
import {
  Button,
  canDisplayPdf,
  HintText,
  ModalDialog,
  PdfPages,
  printFrame,
  ActionError,
  ServiceDownload,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { path } from '../../../lib/urls.ts'
import type { ExportedFile } from '../session/designState.ts'
import { buildPrintablePictureHtml } from './buildPrintablePictureHtml.ts'
import { renderWordFile, zoomWordPagesToWidth, WORD_SHEET } from './wordSheet.ts'
import './download.css'

const request = createHttpClient({
  fallbackMessage: (status) => `This export could not be opened (${status}).`,
})

const NO_PRINTING =
  'Printing is not available in this viewer. Use Open file, then the device’s Print or Share action.'

interface ExportPreviewDialogProps {
  file: ExportedFile
  onClose: () => void
}

/** Shows an exported file as it will be printed. */
export default function ExportPreviewDialog({ file, onClose }: ExportPreviewDialogProps) {
  const fileUrl = path`/api/files/${file.id}/download`
  const { data, error: loadError } = useLoad(['creative export', file.id], (signal) =>
    request(fileUrl, { signal, read: 'blob' }),
  )
  const frame = useRef<HTMLIFrameElement>(null)
  const [isReady, setReady] = useState(false)
  const [previewError, setPreviewError] = useState('')
  const [printError, setPrintError] = useState('')
  const errorMessage = loadError || previewError
  const canPrint = file.format !== 'pdf' || canDisplayPdf()
  const printPreview = () => {
    try {
      printFrame(frame.current)
    } catch {
      setPrintError(NO_PRINTING)
    }
  }
  return (
    <ModalDialog
      title={`${file.title} · ${file.format.toUpperCase()}`}
      className="qv-export-preview"
      size="large"
      aria-label="Review and print"
      onClose={onClose}
    >
      <Toolbar>
        {canPrint && (
          <Button
            tone="primary"
            disabled={!isReady || Boolean(errorMessage)}
            onClick={printPreview}
          >
            Print
          </Button>
        )}
        <ServiceDownload href={fileUrl} icon="external">
          Open file
        </ServiceDownload>
        {canPrint && !isReady && !errorMessage && (
          <span role="status">Preparing your document…</span>
        )}
      </Toolbar>
      <ActionError>{errorMessage || printError}</ActionError>
      {data && (
        <ExportPreview
          file={file}
          frame={frame}
          content={data}
          onReady={() => setReady(true)}
          onFailure={(reason) =>
            setPreviewError(getErrorMessage(reason) || 'The export preview could not load.')
          }
        />
      )}
      <HintText as="div">
        {file.format === 'docx' && (
          <p>
            Word layout preview. Fonts and pagination can differ from Microsoft Word. Use the
            design’s PDF export when the artboard layout must stay exact.
          </p>
        )}
        <p>
          If your device does not show a print dialog, choose Open file and use its Print or Share
          action.
        </p>
      </HintText>
    </ModalDialog>
  )
}

interface ExportPreviewProps {
  file: ExportedFile
  content: Blob
  frame: RefObject<HTMLIFrameElement | null>
  onReady: () => void
  onFailure: (reason: unknown) => void
}

/** Width of a page in US Letter format, in CSS pixels. */
const LETTER_WIDTH = 816

const TITLE = 'Final export preview'

/**
 * Sandbox of the frame for the preview. It blocks scripts, but keeps the app's origin, because the
 * app has to access the frame's document to fill and print it.
 */
const SANDBOX = 'allow-same-origin allow-modals'

function ExportPreview({ file, content, frame, onReady, onFailure }: ExportPreviewProps) {
  const url = useObjectUrl(content)
  if (file.format === 'docx')
    return (
      <WordDocumentPreview
        content={content}
        frame={frame}
        onReady={onReady}
        onFailure={onFailure}
      />
    )
  if (!url) return null
  if (file.format !== 'pdf')
    return (
      <iframe
        ref={frame}
        title={TITLE}
        sandbox={SANDBOX}
        srcDoc={buildPrintablePictureHtml(url, file)}
        onLoad={onReady}
      />
    )
  // A sandbox would block the scripts of the browser's PDF viewer.
  // oxlint-disable-next-line react/iframe-missing-sandbox
  if (canDisplayPdf()) return <iframe ref={frame} title={TITLE} src={url} onLoad={onReady} />
  // This preview can't be printed, so nothing waits for `onReady`.
  return (
    <PdfPages
      address={url}
      aria-label={TITLE}
      onError={() => onFailure(new Error('The export preview could not load.'))}
    />
  )
}

function WordDocumentPreview({
  content,
  frame,
  onReady,
  onFailure,
}: Omit<ExportPreviewProps, 'file'>) {
  const isUnmounted = useRef(false)
  useEffect(() => {
    // Hot reloading during development runs the cleanup without unmounting the component.
    isUnmounted.current = false
    const watcher = new ResizeObserver(([entry]) => {
      const page = frame.current?.contentDocument
      if (page && entry) zoomWordPagesToWidth(page, entry.contentRect.width)
    })
    if (frame.current) watcher.observe(frame.current)
    return () => {
      isUnmounted.current = true
      watcher.disconnect()
    }
  }, [frame])
  const renderWordDocument = async (element: HTMLIFrameElement) => {
    try {
      const page = element.contentDocument
      if (!page) throw new Error('The document preview could not open.')
      await renderWordFile(content, page)
      if (isUnmounted.current) return
      zoomWordPagesToWidth(page, element.clientWidth || LETTER_WIDTH)
      onReady()
    } catch (failure) {
      if (!isUnmounted.current) onFailure(failure)
    }
  }
  return (
    <iframe
      ref={frame}
      title={TITLE}
      sandbox={SANDBOX}
      srcDoc={WORD_SHEET}
      onLoad={({ currentTarget }) => void renderWordDocument(currentTarget)}
    />
  )
}
