import { useState } from 'react'
import { useFormInputCache, usePanelAdapter } from '../../kit/context/index.ts'
import { useLoad, useStableCallback } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import {
  Badge,
  Notice,
  PanelFrame,
  PanelTabs,
  ActionError,
  Section,
  Skeleton,
} from '../../kit/ui/index.ts'
import {
  DocumentPane,
  getStoredDocumentView,
  type DocumentVersion,
  type DocumentView,
} from '../document/DocumentPane.tsx'
import { NO_JUMP } from '../document/jump.ts'
import { FindingsList } from '../findings/FindingsList.tsx'
import { DoubleCheckProgress } from '../opinions/DoubleCheckProgress.tsx'
import { ReviewActionBar } from '../opinions/ReviewActionBar.tsx'
import { ReviewerChooser } from '../opinions/ReviewerChooser.tsx'
import { loadAvailableReviewerModels, storeSelectedReviewerIds } from '../opinions/reviewers.ts'
import { useDocumentReview, type Review } from '../record/useDocumentReview.ts'
import {
  canShowFindingCount,
  getReadyAnnotatedPdf,
  type DocumentReview,
  type Id,
} from '../record/review.ts'
import { modelDisplayName } from '../record/vocabulary.ts'
import { ReviewConsensusBanner } from '../summary/ReviewConsensusBanner.tsx'
import { ReviewSummarySection } from '../summary/ReviewSummarySection.tsx'
import { FindingsStatusNotices } from './FindingsStatusNotices.tsx'
import { ReviewedDocumentDetails } from './ReviewedDocumentDetails.tsx'
import { SplitPanes } from './SplitPanes.tsx'
import './results.css'

interface ResultsProps extends PanelProps {
  reviewId: Id | null
  /** Inserts a text into the composer. */
  setPendingInput?: (text: string) => void
}

/** A full review: the risks of a document, next to the document itself. */
export default function DocumentReviewResults({ reviewId, ...props }: ResultsProps) {
  return reviewId ? <ReviewResults key={reviewId} reviewId={reviewId} {...props} /> : null
}

function ReviewResults({ reviewId, setPendingInput, ...panel }: ResultsProps & { reviewId: Id }) {
  const { isOpen, inPanel = true, onClose, onBack, backLabel } = panel
  const review = useDocumentReview(reviewId, { setPendingInput, onClose })
  const { load, opinionAction } = review
  const record = load.data
  const [tab, setTab] = useState<'findings' | 'document'>('findings')
  const [version, setVersion] = useState<DocumentVersion>('clouded')
  const [view, setView] = useState<DocumentView>(getStoredDocumentView)
  const [selectedId, setSelectedId] = useState<Id | null>(null)
  /** The last request to scroll to a finding in the list of findings. */
  const [listJump, setListJump] = useState(NO_JUMP)
  /** The last request to scroll to a finding in the document. */
  const [documentJump, setDocumentJump] = useState(NO_JUMP)
  const [isChooserOpen, setChooserOpen] = useState(false)
  const drafts = useFormInputCache()
  const reviewerList = useLoad(
    ['reviewers', record?.model ?? ''],
    () => loadAvailableReviewerModels(record?.model ?? ''),
    { enabled: record !== undefined },
  )
  const reviewers = reviewerList.data

  // If the PDF with the marked findings isn't ready yet, switch to the original. Otherwise, the
  // marked PDF would replace the original while the user is reading it.
  if (record && version === 'clouded' && !getReadyAnnotatedPdf(record.annotation))
    setVersion('original')

  usePanelAdapter({
    view: `${tab}:${view}`,
    selected: { finding_id: selectedId },
    loading: load.loading,
  })

  const showFinding = useStableCallback((findingId: Id) => {
    setSelectedId(findingId)
    setTab('findings')
    setListJump(({ times }) => ({ findingId, times: times + 1 }))
  })
  const findInDocument = useStableCallback((findingId: Id) => {
    setSelectedId(findingId)
    setVersion('original')
    setTab('document')
    setDocumentJump(({ times }) => ({ findingId, times: times + 1 }))
  })
  const saveReviewersAndDoubleCheck = (reviewerIds: readonly string[]) => {
    storeSelectedReviewerIds(reviewerIds)
    setChooserOpen(false)
    if (opinionAction.busy) return
    const selectedReviewers = reviewerIds.flatMap(
      (reviewerId) => reviewers?.find(({ id }) => id === reviewerId) ?? [],
    )
    void review.runDoubleCheck(selectedReviewers)
  }

  return (
    <PanelFrame
      icon="file"
      title={record?.name || (load.loading ? 'Loading review…' : 'Document Review')}
      label="Document Review"
      className="qv-results"
      isOpen={isOpen}
      inPanel={inPanel}
      note={record && <ReviewedDocumentDetails record={record} />}
      noteLabel="Review details"
      actions={
        record?.risk && (
          <Badge tone={record.risk} title="Overall risk">
            {record.risk.toUpperCase()}
          </Badge>
        )
      }
      onClose={onClose}
      closeLabel="Close"
      onBack={onBack}
      backLabel={backLabel}
      footer={record && <FindingsStatusNotices review={review} record={record} />}
      top={
        record && (
          <>
            {load.error && (
              <Notice tone="error" onRetry={() => void load.reload()} retrying={load.refreshing}>
                The review could not be refreshed. {load.error}
              </Notice>
            )}
            <SecondOpinionStatus review={review} record={record} />
            <div className="qv-results-tabs">
              <PanelTabs
                label="Review"
                value={tab}
                onChange={setTab}
                options={[
                  {
                    value: 'findings',
                    label: 'Review results',
                    count: record.findings.length || undefined,
                  },
                  { value: 'document', label: 'Document' },
                ]}
              />
            </div>
          </>
        )
      }
    >
      {!record && (
        <div className="qv-results-state">
          {load.error ? (
            <Notice tone="error" onRetry={() => void load.reload()} retrying={load.refreshing}>
              <b>Failed to load review</b>
              <br />
              {load.error}
            </Notice>
          ) : (
            <Skeleton shape="cards" label="Loading review…" />
          )}
        </div>
      )}
      {record && (
        <SplitPanes
          visiblePane={tab}
          results={
            <section className="qv-results-pane" aria-label="Review results">
              <header>
                <h3>Review results</h3>
                {canShowFindingCount(record) && (
                  <small>
                    {record.findings.length} findings · {record.advisories.length} advisories
                  </small>
                )}
              </header>
              <div className="qv-results-scroll">
                <ReviewSummarySection
                  review={review}
                  record={record}
                  onOpenPdf={() => {
                    setVersion('clouded')
                    setTab('document')
                  }}
                />
                <Section
                  className="qv-review-part"
                  title="Findings"
                  count={record.findings.length}
                  initiallyOpen
                >
                  <FindingsList
                    record={record}
                    selectedId={selectedId}
                    jump={listJump}
                    onToggleResolved={review.toggleResolved}
                    onSaveReplacement={review.saveReplacement}
                    onSelect={setSelectedId}
                    onFindInDocument={findInDocument}
                    drafts={drafts}
                  />
                </Section>
              </div>
              <ReviewActionBar
                review={review}
                record={record}
                hasReviewers={Boolean(reviewers?.length)}
                reviewersFailure={
                  reviewerList.error &&
                  !reviewers && (
                    <Notice
                      tone="warning"
                      onRetry={() => void reviewerList.reload()}
                      retrying={reviewerList.refreshing}
                    >
                      Second opinions aren’t available. {reviewerList.error}
                    </Notice>
                  )
                }
                onPickReviewers={() => setChooserOpen(true)}
              />
            </section>
          }
          document={
            <section className="qv-results-document" aria-label="Document">
              <DocumentPane
                reviewId={reviewId}
                review={record}
                version={version}
                onVersionChange={setVersion}
                view={view}
                onViewChange={setView}
                jump={documentJump}
                onFinding={showFinding}
              />
            </section>
          }
        />
      )}
      {isChooserOpen && reviewers && (
        <ReviewerChooser
          available={reviewers}
          primary={
            record?.model ? modelDisplayName(record.model, record.modelDisplay) : 'Primary reviewer'
          }
          onClose={() => setChooserOpen(false)}
          onSave={saveReviewersAndDoubleCheck}
        />
      )}
    </PanelFrame>
  )
}

interface SecondOpinionStatusProps {
  review: Review
  record: DocumentReview
}

function SecondOpinionStatus({ review, record }: SecondOpinionStatusProps) {
  const { opinionAction, reviewers } = review
  return (
    <>
      {record.consensus && <ReviewConsensusBanner consensus={record.consensus} />}
      {opinionAction.busy && <DoubleCheckProgress reviewers={reviewers} />}
      <ActionError onDismiss={opinionAction.clearError}>{opinionAction.error}</ActionError>
    </>
  )
}
