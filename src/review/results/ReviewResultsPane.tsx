/*
 * Lays out the results side of the review: the summary and the findings in one container, followed
 * by the action bar. It holds no state of its own; it connects callbacks from the review state and
 * the navigation to the components that trigger them.
 */
import type { KeptForms } from '../../kit/context/index.ts'
import type { Loaded } from '../../kit/data/index.ts'
import { Notice, Section } from '../../kit/ui/index.ts'
import { FindingsList } from '../findings/FindingsList.tsx'
import { ReviewActionBar } from '../opinions/ReviewActionBar.tsx'
import type { AvailableReviewer } from '../opinions/reviewers.ts'
import { canShowFindingCount, type DocumentReview } from '../record/review.ts'
import type { ReviewState } from '../record/useDocumentReview.ts'
import { ReviewSummarySection } from '../summary/ReviewSummarySection.tsx'
import type { ReviewNavigation } from './useReviewNavigation.ts'

interface ResultsPaneProps {
  reviewState: ReviewState
  record: DocumentReview
  /**
   * Links this pane to the document. Finding a text there calls showInDocument, which selects the
   * finding, switches to the original version and the document tab, and raises the scroll count,
   * so that asking for the same finding twice still gives a new request.
   */
  navigation: ReviewNavigation
  /** Replacement texts that the user hasn't saved yet. */
  drafts: KeptForms
  /** The AI models that can give a second opinion. */
  reviewerList: Loaded<AvailableReviewer[]>
  /**
   * Only asks the parent to open the chooser. The parent also handles the selection.
   */
  onPickReviewers: () => void
}

/** The summary of a review, its findings, and the buttons for the next steps. */
export function ReviewResultsPane(props: ResultsPaneProps) {
  const { reviewState, record, navigation, drafts, reviewerList, onPickReviewers } = props
  // Undefined until a list has arrived. The action bar treats undefined and an empty list alike,
  // as no reviewers. The error notice, however, needs a failed load and no list at all: if a
  // reload fails while an earlier list is still there, the list stays usable and no warning
  // appears.
  const availableReviewers = reviewerList.data
  return (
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
          reviewState={reviewState}
          record={record}
          onOpenPdf={navigation.openAnnotatedPdf}
        />
        <Section
          className="qv-review-part"
          title="Findings"
          count={record.findings.length}
          initiallyOpen
        >
          <FindingsList
            record={record}
            selectedId={navigation.selectedId}
            scrollRequest={navigation.listScrollRequest}
            onToggleResolved={reviewState.toggleResolved}
            onSaveReplacement={reviewState.saveReplacement}
            onSelect={navigation.selectFinding}
            onFindInDocument={navigation.showInDocument}
            drafts={drafts}
          />
        </Section>
      </div>
      <ReviewActionBar
        reviewState={reviewState}
        record={record}
        hasReviewers={Boolean(availableReviewers?.length)}
        reviewersErrorNotice={
          reviewerList.error &&
          !availableReviewers && (
            <Notice
              tone="warning"
              onRetry={() => void reviewerList.reload()}
              retrying={reviewerList.refreshing}
            >
              Second opinions aren’t available. {reviewerList.error}
            </Notice>
          )
        }
        onPickReviewers={onPickReviewers}
      />
    </section>
  )
}
