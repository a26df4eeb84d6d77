import { ActionError, HintText, Notice } from '../../../kit/ui/index.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { CommentableArtwork } from './CommentableArtwork.tsx'
import { CommentHistory } from './CommentHistory.tsx'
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
import { useShareReviewWithAssistant } from './useShareReviewWithAssistant.ts'

interface DesignReviewContentProps {
  review: CreativeReview
  target: ReviewTarget
  hasUnsavedDesignChanges: boolean
  reload: () => Promise<boolean>
  /** Inserts a text into the message field of the conversation. */
  onAsk: ((text: string) => void) | undefined
}

/** The loaded review of a version, with the forms for comments and decisions. */
export function DesignReviewContent(props: DesignReviewContentProps) {
  const { review, target, hasUnsavedDesignChanges, reload, onAsk } = props
  const { revision } = target
  const { pages: pagesByIndex, current_revision: currentRevision, title } = review.source
  const draftKey = getReviewDraftStorageKey(review, target)
  const { draft: storedDraft, isAtRisk } = useReviewDraft(draftKey)
  const draft = moveDraftToExistingPage(storedDraft, pagesByIndex)
  const { page: pageIndex } = draft
  // `moveDraftToExistingPage` has made sure that this page exists.
  const page = pagesByIndex[pageIndex]!
  const comments = review.events.filter((event) => event.action === 'comment')
  const actions = useReviewActions({ title, target, reload })
  useShareReviewWithAssistant({
    target,
    draft,
    decisions: review.decisions,
    comments,
    hasUnsavedDesignChanges,
    isBusy: actions.isBusy,
  })

  const changeDraft = (changes: Partial<ReviewDraft>) =>
    storeReviewDraft(draftKey, { ...draft, ...changes })

  // Decisions wait for pending requests. Comments don't, so that the user can keep writing.
  const isDecisionDisabled = actions.isBusy || hasUnsavedDesignChanges
  return (
    <>
      {hasUnsavedDesignChanges && (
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
          comments={comments.filter(({ anchor }) => anchor?.page === pageIndex)}
          draftAnchor={draft.anchor}
          onMark={(spot) => changeDraft({ anchor: { page: pageIndex, object_id: '', ...spot } })}
        />
        <FeedbackForm
          pages={pagesByIndex}
          draft={draft}
          isDisabled={hasUnsavedDesignChanges}
          isSending={actions.isSendingComment}
          onChange={changeDraft}
          error={actions.commentError}
          onSend={() => actions.sendComment(draftKey, draft)}
          onDiscuss={onAsk && (() => onAsk(getDiscussionPrompt(target)))}
        />
      </div>
      <ReviewDecisionForm
        review={review}
        revision={revision}
        isOlder={currentRevision !== null && currentRevision !== revision}
        isDisabled={isDecisionDisabled}
        error={actions.decisionError}
        onDecide={actions.decide}
      />
      <CreativeTaskStep
        title={`Feedback history · ${comments.length}`}
        hint="Read earlier comments and resolve completed changes"
      >
        <ActionError>{actions.resolveError}</ActionError>
        <CommentHistory
          comments={comments}
          page={page}
          pageIndex={pageIndex}
          resolvedById={review.resolved}
          isDisabled={isDecisionDisabled}
          onResolve={actions.resolveComment}
          onReopen={actions.reopenComment}
        />
      </CreativeTaskStep>
    </>
  )
}

function getDiscussionPrompt(target: ReviewTarget): string {
  const reviewedDesign =
    'handoff_id' in target ? `shared artwork #${target.handoff_id}` : `design #${target.design_id}`
  return `Read the feedback for ${reviewedDesign}, revision ${target.revision}. Help me assess it and discuss improvements. Do not approve or publish anything.`
}

/**
 * Returns a feedback draft that fits the displayed version of the design. If this version doesn't
 * have the page that the draft is about, the draft moves to the first page and loses its marked
 * spot.
 */
function moveDraftToExistingPage(
  draft: ReviewDraft,
  pagesByIndex: CreativeReview['source']['pages'],
): ReviewDraft {
  return String(draft.page) in pagesByIndex
    ? draft
    : { ...draft, page: Number(Object.keys(pagesByIndex)[0]), anchor: null }
}
