/*
 * Shows the files a review offers for download: the annotated PDF, when annotation is enabled, and
 * the exported findings. The busy flag is worked out once at the top from the local request and
 * the record, then handed to the PDF card, so the section's expansion and the card's button follow
 * the same state. Within the card, that flag outranks a failure, and a failure outranks an
 * existing PDF. The findings links depend on the record alone.
 */
import { useHasEverBeenTrue } from '../../kit/data/index.ts'
import { ActionError, Badge, Button, Notice, Section, ServiceDownload } from '../../kit/ui/index.ts'
import {
  isAnnotationInProgress,
  type DocumentReview,
  type ReviewSummary,
} from '../record/review.ts'
import type { ReviewState } from '../record/useDocumentReview.ts'

interface AnnotatedPdfAndFindingsProps {
  reviewState: ReviewState
  record: DocumentReview
  /** Called when the user opens the PDF with revision clouds. */
  onOpenPdf: () => void
}

/**
 * Section with files to download. It is expanded if the annotated PDF is still being created or has
 * failed.
 */
export function AnnotatedPdfAndFindings(props: AnnotatedPdfAndFindingsProps) {
  const { annotation, summary } = props.record
  // The local action covers the time after a click when the record doesn't report progress yet;
  // the record covers runs that this component didn't start.
  const isBusy = props.reviewState.annotationAction.busy || isAnnotationInProgress(annotation)
  // With annotation disabled the condition is false whatever the state is, so a stale 'failed'
  // can't expand a section that has no PDF card.
  const shouldOpen = useHasEverBeenTrue(
    annotation.enabled && (isBusy || annotation.state === 'failed'),
  )
  return (
    <Section
      className="qv-section-quiet"
      title={annotation.enabled ? 'Annotated PDF and initial findings' : 'Initial findings'}
      initiallyOpen={shouldOpen}
    >
      {annotation.enabled && <AnnotatedPdfCard {...props} isBusy={isBusy} />}
      <InitialFindings files={summary.initialFindings} />
    </Section>
  )
}

interface AnnotatedPdfCardProps extends AnnotatedPdfAndFindingsProps {
  isBusy: boolean
}

function AnnotatedPdfCard({ reviewState, record, onOpenPdf, isBusy }: AnnotatedPdfCardProps) {
  const { annotation } = record
  const { annotationAction, requestAnnotation } = reviewState
  // An error of the request itself takes the place of the record's failure message below, so the
  // two are never displayed together.
  const errorMessage = annotationAction.getError('annotate')
  // During a retry the record can still say 'failed', so the busy check keeps the button on its
  // progress label instead of "Retry".
  const hasFailed = !isBusy && annotation.state === 'failed'
  // A PDF in the record isn't enough: its buttons are withheld while a generation runs and after
  // one has failed, and the generate button takes their place.
  const isReady = annotation.pdf && !isBusy && !hasFailed
  // Before the service has started, users can click the button to start the generation themselves.
  const getButtonLabel = () => {
    if (isBusy) return annotation.message || 'Generating annotated PDF'
    return hasFailed ? 'Retry' : 'Waiting for automatic generation'
  }
  return (
    <div className="qv-review-box">
      <h4>Annotated PDF</h4>
      <small>Revision clouds, numbered tags, and an appended comment log.</small>
      <div className="qv-review-buttons">
        {isReady ? (
          <>
            <Button size="small" icon="view" onClick={onOpenPdf}>
              Open PDF
            </Button>
            {annotation.pdf?.downloadUrl && (
              <ServiceDownload size="small" href={annotation.pdf.downloadUrl}>
                Download
              </ServiceDownload>
            )}
          </>
        ) : (
          <Button size="small" busy={isBusy} onClick={() => void requestAnnotation()}>
            {getButtonLabel()}
          </Button>
        )}
      </div>
      <p className="qv-cloud-legend">
        <span data-cloud="high">Critical / High</span>
        <span data-cloud="medium">Medium</span>
        <span data-cloud="low">Low</span>
        {annotation.pdf?.isRaster && <i>Raster fallback output</i>}
      </p>
      {errorMessage ? (
        <ActionError
          onDismiss={annotationAction.clearError}
          dismissLabel="Dismiss annotation error"
        >
          {errorMessage}
        </ActionError>
      ) : (
        hasFailed && annotation.message && <Notice tone="error">{annotation.message}</Notice>
      )}
    </div>
  )
}

/**
 * Each format appears as soon as its address exists. With only `markdown` set there is one button
 * and no badge; the badge needs both to be missing.
 */
const InitialFindings = ({ files }: { files: ReviewSummary['initialFindings'] }) => (
  <div className="qv-review-box">
    <h4>Initial Findings</h4>
    <small>Full portable findings captured when this review completed.</small>
    <div className="qv-review-buttons">
      {files.markdown && (
        <ServiceDownload size="small" href={files.markdown}>
          Download .md
        </ServiceDownload>
      )}
      {files.pdf && (
        <ServiceDownload size="small" href={files.pdf}>
          Download .pdf
        </ServiceDownload>
      )}
      {!files.markdown && !files.pdf && <Badge>Preparing…</Badge>}
    </div>
  </div>
)
