import { TextAlignStart } from 'lucide-react'
import { useMemo, useState, type ReactNode } from 'react'
import { Button, IconButton } from '../../kit/ui/index.ts'
import { localStore } from '../../lib/storage.ts'
import { path } from '../../lib/urls.ts'
import { getReadyAnnotatedPdf, type DocumentReview, type Id } from '../record/review.ts'
import { AnnotatedPdfViewer } from './AnnotatedPdfViewer.tsx'
import type { ScrollRequest } from './useScrollToFinding.ts'
import { HighlightedDocumentPages } from './HighlightedDocumentPages.tsx'
import { HighlightedDocumentText } from './HighlightedDocumentText.tsx'
import { haveSameHighlights } from './placedFinding.ts'
import { highlightFindingsInText, type HighlightedText } from './textHighlights.ts'
import './document.css'

/**
 * The annotated version is a PDF in which the service has marked the findings with revision clouds.
 * Users know it as the "Clouded PDF."
 */
export type DocumentVersion = 'annotated' | 'original'
/** How the original is displayed: as the pages of the PDF, or only their text. */
export type OriginalView = 'pdf' | 'text'

interface DocumentPaneProps {
  reviewId: Id
  record: DocumentReview
  version: DocumentVersion
  onVersionChange: (version: DocumentVersion) => void
  originalView: OriginalView
  onOriginalViewChange: (view: OriginalView) => void
  scrollRequest: ScrollRequest
  onSelectFinding: (findingId: Id) => void
}

const VIEW_KEY = 'qv_review_doc_view'

export const getStoredOriginalView = (): OriginalView =>
  localStore.read(VIEW_KEY) === 'text' ? 'text' : 'pdf'

/** Shows the reviewed document: the PDF with revision clouds, the original pages, or the text. */
export function DocumentPane(props: DocumentPaneProps) {
  const { reviewId, record, version, onVersionChange } = props
  const { annotation } = record
  const pdf = getReadyAnnotatedPdf(annotation)
  const isAnnotated = version === 'annotated' && pdf !== null
  const versionSwitch = annotation.enabled && (
    <div className="qv-document-versions" role="group" aria-label="Document version">
      <Button
        size="small"
        tone="quiet"
        aria-pressed={!isAnnotated}
        onClick={() => onVersionChange('original')}
      >
        Original
      </Button>
      <Button
        size="small"
        tone="quiet"
        aria-pressed={isAnnotated}
        disabled={!pdf}
        title={pdf ? undefined : annotation.message || 'Clouded PDF is not ready yet'}
        onClick={() => onVersionChange('annotated')}
      >
        Clouded PDF
      </Button>
      {!pdf && <small aria-hidden="true">{annotation.message || 'Not ready yet'}</small>}
    </div>
  )
  if (isAnnotated)
    return (
      <AnnotatedPdfViewer
        key={pdf.fileId}
        url={pdf.previewUrl || path`/api/reviews/${reviewId}/annotated-pdf/preview`}
        downloadUrl={pdf.downloadUrl}
        leadingTools={versionSwitch}
      />
    )
  return <OriginalDocument {...props} versionSwitch={versionSwitch} />
}

interface OriginalDocumentProps extends DocumentPaneProps {
  versionSwitch: ReactNode
}

function OriginalDocument(props: OriginalDocumentProps) {
  const {
    record,
    versionSwitch,
    originalView,
    onOriginalViewChange,
    scrollRequest,
    onSelectFinding,
  } = props
  const { document } = record
  const hasPages = document.pages.length > 0
  const findings = useFindingsToHighlight(record.findings)
  const highlightedText = useMemo(
    () => highlightFindingsInText(document.text, findings),
    [document, findings],
  )
  const { needsPages, dismissRequest } = useScrollRequestThatNeedsPages(
    scrollRequest,
    highlightedText,
  )
  // `needsPages` is true after the user has selected a finding that can't be shown in the text.
  const showsPages = hasPages && (originalView === 'pdf' || needsPages)
  const togglePdfOrTextView = () => {
    const next = showsPages ? 'text' : 'pdf'
    dismissRequest()
    onOriginalViewChange(next)
    localStore.write(VIEW_KEY, next)
  }
  const viewSwitch = document.isPdf ? (
    <IconButton
      icon={showsPages ? <TextAlignStart /> : 'file'}
      label={showsPages ? 'Switch to text view' : 'Switch to PDF view'}
      title={getViewSwitchTitle(hasPages, showsPages)}
      disabled={!hasPages}
      onClick={togglePdfOrTextView}
    />
  ) : (
    <small>
      <i>Text view (PDF formatting unavailable for non-PDF documents)</i>
    </small>
  )
  if (showsPages)
    return (
      <HighlightedDocumentPages
        document={document}
        findings={findings}
        scrollRequest={scrollRequest}
        onSelectFinding={onSelectFinding}
        leadingTools={versionSwitch}
        trailingTools={viewSwitch}
      />
    )
  return (
    <>
      <div className="qv-review-tools">
        {versionSwitch}
        <span className="qv-document-gap" />
        {viewSwitch}
      </div>
      <HighlightedDocumentText
        highlightedText={highlightedText}
        scrollRequest={scrollRequest}
        onSelectFinding={onSelectFinding}
      />
    </>
  )
}

/**
 * Returns the findings, but keeps the previous list if the highlights are the same, for example after
 * a finding was resolved. Otherwise, the whole text would be highlighted again.
 */
function useFindingsToHighlight(findings: DocumentReview['findings']) {
  const [highlightedFindings, setHighlightedFindings] = useState(findings)
  if (highlightedFindings !== findings && !haveSameHighlights(highlightedFindings, findings))
    setHighlightedFindings(findings)
  return highlightedFindings
}

/**
 * If a finding's clause was read from an image, it has no position in the text. Scrolling to such a
 * finding shows the pages, until the user switches back to the text.
 */
function useScrollRequestThatNeedsPages(
  scrollRequest: ScrollRequest,
  highlightedText: HighlightedText,
) {
  const [dismissedRequest, setDismissedRequest] = useState<ScrollRequest | null>(null)
  const isActive = scrollRequest.requestCount > 0 && scrollRequest !== dismissedRequest
  return {
    needsPages:
      isActive && !highlightedText.highlightedFindingIdByFinding.has(scrollRequest.findingId),
    dismissRequest: () => setDismissedRequest(scrollRequest),
  }
}

function getViewSwitchTitle(hasPages: boolean, showsPages: boolean): string {
  if (!hasPages) return 'PDF view coming soon'
  return showsPages
    ? 'Switch to text view (selectable, copyable)'
    : 'Switch to PDF view (original formatting)'
}
