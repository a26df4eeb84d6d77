/*
 * Builds the review panel. The exported component only decides whether there is a review to show,
 * and the inner one owns the loaded record, the navigation, the unsaved drafts and the list of
 * reviewers, and hands them to the header, the panes and the footer. Until a record exists, a
 * loading or error state takes the place of the panes. The reviewer chooser leads back here, where
 * the choice is stored and a second opinion is started.
 */
import { useState } from 'react'
import { useKeptForms, usePanelAdapter } from '../../kit/context/index.ts'
import { useLoad } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import { Badge, Notice, PanelFrame, PanelTabs, ActionError, Skeleton } from '../../kit/ui/index.ts'
import { DocumentPane } from '../document/DocumentPane.tsx'
import { DoubleCheckProgress } from '../opinions/DoubleCheckProgress.tsx'
import { ReviewerChooser } from '../opinions/ReviewerChooser.tsx'
import { loadAvailableReviewerModels, storeSelectedReviewerIds } from '../opinions/reviewers.ts'
import { useDocumentReview, type ReviewState } from '../record/useDocumentReview.ts'
import type { DocumentReview, Id } from '../record/review.ts'
import { modelDisplayName } from '../record/vocabulary.ts'
import { ReviewConsensusBanner } from '../summary/ReviewConsensusBanner.tsx'
import { FindingsStatusNotices } from './FindingsStatusNotices.tsx'
import { ReviewedDocumentDetails } from './ReviewedDocumentDetails.tsx'
import { ReviewResultsPane } from './ReviewResultsPane.tsx'
import { SplitPanes } from './SplitPanes.tsx'
import { useReviewNavigation, type ReviewNavigation } from './useReviewNavigation.ts'
import './results.css'

interface ResultsProps extends PanelProps {
  /**
   * With null, the panel renders nothing at all.
   */
  reviewId: Id | null
  /** Inserts a text into the composer. */
  setPendingInput?: (text: string) => void
}

/** A full review: the risks of a document, next to the document itself. */
export default function DocumentReviewResults({ reviewId, ...props }: ResultsProps) {
  // The key remounts everything below when another review is opened. Without it, the selected
  // finding, the tab and an open chooser would carry over from the previous review.
  return reviewId ? <ReviewResults key={reviewId} reviewId={reviewId} {...props} /> : null
}

function ReviewResults({ reviewId, setPendingInput, ...panel }: ResultsProps & { reviewId: Id }) {
  const { isOpen, inPanel = true, onClose, onBack, backLabel } = panel
  // The hook's state is shared by the header, the panes and the footer, so it is created once
  // here. Calling the hook again in a child would give that child its own action runners and
  // polls.
  const reviewState = useDocumentReview(reviewId, { setPendingInput, onClose })
  const { load, opinionAction } = reviewState
  const record = load.data
  // Gets undefined while the review loads, so the navigation has to cope with a missing record.
  const navigation = useReviewNavigation(record)
  const { tab, originalView } = navigation
  const [isChooserOpen, setChooserOpen] = useState(false)
  const drafts = useKeptForms()
  // The reviewers depend on the model that wrote the review, so the request waits for the record,
  // and the model is part of the key. A record with another model therefore gets its own list.
  const reviewerList = useLoad(
    ['reviewers', record?.model ?? ''],
    () => loadAvailableReviewerModels(record?.model ?? ''),
    { enabled: record !== undefined },
  )
  const availableReviewers = reviewerList.data

  // The view joins both choices, so it changes when either the tab or the view of the original
  // does. The selected id is null until the user picks a finding.
  usePanelAdapter({
    view: `${tab}:${originalView}`,
    selected: { finding_id: navigation.selectedId },
    loading: load.loading,
  })

  // The order matters: the selection is stored and the chooser closes even if a second opinion is
  // already running. Only the start of another run is skipped in that case.
  const saveReviewersAndDoubleCheck = (reviewerIds: readonly string[]) => {
    storeSelectedReviewerIds(reviewerIds)
    setChooserOpen(false)
    if (opinionAction.busy) return
    // Turns ids into reviewers in the order of the selection. Ids without a match disappear,
    // because flatMap flattens the empty array: with a and b available, the ids b, x, a give b, a.
    const selectedReviewers = reviewerIds.flatMap(
      (reviewerId) => availableReviewers?.find(({ id }) => id === reviewerId) ?? [],
    )
    // Nothing waits for this promise here. The header shows the progress and the error from
    // opinionAction instead.
    void reviewState.runDoubleCheck(selectedReviewers)
  }

  // The record decides what is visible, not the load state: after a failed reload the panes stay,
  // and the header reports the error. An empty name falls back to the generic title. The chooser
  // needs both its flag and a loaded list, so it can't open without reviewers to offer.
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
      footer={record && <FindingsStatusNotices reviewState={reviewState} record={record} />}
      subheader={
        record && <ReviewHeader reviewState={reviewState} record={record} navigation={navigation} />
      }
    >
      {!record && <ReviewLoadingState load={load} />}
      {record && (
        <SplitPanes
          visiblePane={tab}
          results={
            <ReviewResultsPane
              reviewState={reviewState}
              record={record}
              navigation={navigation}
              drafts={drafts}
              reviewerList={reviewerList}
              onPickReviewers={() => setChooserOpen(true)}
            />
          }
          document={
            <section className="qv-results-document" aria-label="Document">
              <DocumentPane
                reviewId={reviewId}
                record={record}
                version={navigation.documentVersion}
                onVersionChange={navigation.setDocumentVersion}
                originalView={originalView}
                onOriginalViewChange={navigation.setOriginalView}
                scrollRequest={navigation.documentScrollRequest}
                onSelectFinding={navigation.showInList}
              />
            </section>
          }
        />
      )}
      {isChooserOpen && availableReviewers && (
        <ReviewerChooser
          available={availableReviewers}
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

interface ReviewHeaderProps {
  reviewState: ReviewState
  /**
   * Passed separately from reviewState, whose load.data may be undefined. The parent renders the
   * header only once the record exists.
   */
  record: DocumentReview
  navigation: ReviewNavigation
}

/** The status of the review and of its second opinion, and the tabs. */
function ReviewHeader({ reviewState, record, navigation }: ReviewHeaderProps) {
  const { load, opinionAction } = reviewState
  // A load error here means that a refresh failed while an earlier record is still shown, hence
  // the different wording from the loading state. The tab's count turns 0 into undefined, so an
  // empty review passes no number.
  return (
    <>
      {load.error && (
        <Notice tone="error" onRetry={() => void load.reload()} retrying={load.refreshing}>
          The review could not be refreshed. {load.error}
        </Notice>
      )}
      {record.consensus && <ReviewConsensusBanner consensus={record.consensus} />}
      {opinionAction.busy && <DoubleCheckProgress reviewers={reviewState.reviewers} />}
      <ActionError onDismiss={opinionAction.clearError}>{opinionAction.error}</ActionError>
      <div className="qv-results-tabs">
        <PanelTabs
          label="Review"
          value={navigation.tab}
          onChange={navigation.setTab}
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

/**
 * Takes only the load, because it is rendered while there is no record to pass.
 */
function ReviewLoadingState({ load }: Pick<ReviewState, 'load'>) {
  return (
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
  )
}
