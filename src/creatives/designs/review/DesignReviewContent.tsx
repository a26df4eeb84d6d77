import { usePanelAdapter } from '../../../kit/context/index.ts'
import { ActionError, HintText, Notice } from '../../../kit/ui/index.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { CommentableArtwork } from './CommentableArtwork.tsx'
import { CommentHistory } from './CommentHistory.tsx'
import type { DesignReviewProps } from './DesignReview.tsx'
import {
  getReviewDraftStorageKey,
  storeReviewDraft,
  useReviewDraft,
  type ReviewDraft,
} from './drafts.ts'
import { FeedbackForm } from './FeedbackForm.tsx'
import type { CreativeReview, ReviewTarget } from './review.ts'
import { ReviewDecisionForm } from './ReviewDecisionForm.tsx'
import { useReviewActions } from './useReviewActions.ts'

interface DesignReviewContentProps extends DesignReviewProps {
  review: CreativeReview
  target: ReviewTarget
  reload: () => Promise<boolean>
}

/** The loaded review of a version, with the forms for comments and decisions. */
export function DesignReviewContent(props: DesignReviewContentProps) {
  const { review, target, reload, designId, handoffId, revision, dirty = false, onAsk } = props
  const { pages, current_revision: currentRevision, title } = review.source
  const draftKey = getReviewDraftStorageKey(review, target)
  const { draft: storedDraft, isAtRisk } = useReviewDraft(draftKey)
  const draft = moveDraftToExistingPage(storedDraft, pages)
  const actions = useReviewActions({ title, target, reload })
  const pageKey = String(draft.page)
  const page = pages[pageKey]!
  const comments = review.events.filter((event) => event.action === 'comment')
  usePanelAdapter({
    view: handoffId ? 'Project artwork review' : 'Design review',
    selected: {
      design_id: designId,
      handoff_id: handoffId,
      revision,
      page: draft.page,
      object_id: draft.anchor?.object_id,
    },
    draft: {
      feedback: draft.text,
      anchor: JSON.stringify(draft.anchor),
      review_decisions: JSON.stringify(review.decisions),
      feedback_count: comments.length,
    },
    dirty: dirty || draft.text !== '',
    loading: actions.isBusy,
    guidance: GUIDANCE,
  })

  const changeDraft = (changes: Partial<ReviewDraft>) =>
    storeReviewDraft(draftKey, { ...draft, ...changes })

  // Decisions wait for pending requests. Comments don't, so that the user can keep writing.
  const isDecisionDisabled = actions.isBusy || dirty
  return (
    <>
      {dirty && (
        <HintText>
          Save or discard your design draft before recording feedback or a decision.
        </HintText>
      )}
      {isAtRisk && (
        <Notice tone="warning">
          Feedback is kept while this app stays open, but browser recovery is unavailable. Submit it
          before reloading.
        </Notice>
      )}
      <div className="qv-review-compose">
        <CommentableArtwork
          page={page}
          name={`${title}, saved revision ${revision}`}
          comments={comments.filter(({ anchor }) => String(anchor?.page) === pageKey)}
          anchor={draft.anchor}
          onMark={(spot) =>
            changeDraft({ page: draft.page, anchor: { page: draft.page, object_id: '', ...spot } })
          }
        />
        <FeedbackForm
          pages={pages}
          draft={draft}
          isDisabled={dirty}
          isSending={actions.isSendingComment}
          onChange={changeDraft}
          onSend={() => actions.sendComment(draftKey, draft)}
          onDiscuss={
            onAsk &&
            (() =>
              onAsk(
                `Read the feedback for ${handoffId ? `shared artwork #${handoffId}` : `design #${designId}`}, revision ${revision}. Help me assess it and discuss improvements. Do not approve or publish anything.`,
              ))
          }
        >
          <ActionError>{actions.commentError}</ActionError>
        </FeedbackForm>
      </div>
      <ReviewDecisionForm
        review={review}
        revision={revision}
        isOlder={currentRevision !== null && currentRevision !== revision}
        isDisabled={isDecisionDisabled}
        onDecide={actions.decide}
      >
        <ActionError>{actions.decisionError}</ActionError>
      </ReviewDecisionForm>
      <CreativeTaskStep
        title={`Feedback history · ${comments.length}`}
        hint="Read earlier comments and resolve completed changes"
      >
        <ActionError>{actions.resolveError}</ActionError>
        <CommentHistory
          comments={comments}
          page={page}
          pageKey={pageKey}
          resolvedById={review.resolved}
          isDisabled={isDecisionDisabled}
          onToggleResolved={actions.toggleResolved}
        />
      </CreativeTaskStep>
    </>
  )
}

/**
 * Returns a feedback draft that fits the displayed version of the design. If this version doesn't
 * have the page that the draft is about, the draft moves to the first page and loses its marked
 * spot.
 */
function moveDraftToExistingPage(
  draft: ReviewDraft,
  pages: CreativeReview['source']['pages'],
): ReviewDraft {
  return String(draft.page) in pages
    ? draft
    : { ...draft, page: Number(Object.keys(pages)[0]), anchor: null }
}

const GUIDANCE =
  'Exact saved artwork review. Read creative_inspect reviews=true with this revision and design_id OR handoff_id. Use creative_review for explicitly requested feedback. Approval/changes/withdraw/resolve are human panel actions; each decision applies only to its reviewer, scope and revision. A newer design never inherits approval. Shared artwork is not access to private design notes.'
