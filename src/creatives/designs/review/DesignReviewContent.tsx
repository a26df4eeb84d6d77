import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import {
  useActionRunner,
  useBackgroundSaveTracker,
  useRunWithAlertAfterLeaving,
} from '../../../kit/data/index.ts'
import { ActionError, HintText, Notice, useToast } from '../../../kit/ui/index.ts'
import { createConcurrencyLimiter } from '../../../lib/createConcurrencyLimiter.ts'
import { createUuid } from '../../../lib/ids.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { CommentableArtwork } from './CommentableArtwork.tsx'
import { CommentHistory } from './CommentHistory.tsx'
import type { DesignReviewProps } from './DesignReview.tsx'
import {
  getReviewDraftStorageKey,
  markDraftAsSending,
  removeSentDraft,
  restoreFailedDraft,
  storeReviewDraft,
  useReviewDraft,
  type ReviewDraft,
} from './drafts.ts'
import { FeedbackForm } from './FeedbackForm.tsx'
import {
  toAnchorPayload,
  sendReviewEvent,
  type CreativeReview,
  type ReviewAction,
  type ReviewTarget,
} from './review.ts'
import { ReviewDecisionForm } from './ReviewDecisionForm.tsx'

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
  const toast = useToast(6500)
  // Comments, decisions, and the list of comments each have their own runner, so that an error is
  // shown next to the button that caused it.
  const commentAction = useActionRunner()
  const decisionAction = useActionRunner()
  const resolveAction = useActionRunner()
  const isBusy = commentAction.busy || decisionAction.busy || resolveAction.busy
  const backgroundSaves = useBackgroundSaveTracker()
  const runWithAlert = useRunWithAlertAfterLeaving()
  const [runInSequence] = useState(() => createConcurrencyLimiter(1))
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
    loading: isBusy,
    guidance: GUIDANCE,
  })

  const changeDraft = (changes: Partial<ReviewDraft>) =>
    storeReviewDraft(draftKey, { ...draft, ...changes })

  const saveInBackground = (work: () => Promise<void>) =>
    backgroundSaves.save(() => runWithAlert(`Feedback on “${title}”`, work))

  /** Sends a decision about the version or one of its comments. */
  const sendDecision = (decision: ReviewAction, extraFields?: object) =>
    saveInBackground(async () => {
      const message = await runInSequence(() => sendReviewEvent(target, decision, extraFields))
      if (message) toast(message)
      await reload()
    })

  /** Sends the comment in the form, and empties the form, so that the user can write the next one. */
  function sendComment() {
    markDraftAsSending(draftKey, draft)
    const { text, anchor } = draft
    const fields = { text, anchor: anchor && toAnchorPayload(anchor) }
    const saveComment = async () => {
      let message: string
      try {
        message = await runInSequence(() => sendReviewEvent(target, 'comment', fields))
      } catch (failure) {
        restoreFailedDraft(draftKey, draft)
        throw failure
      }
      removeSentDraft(draftKey, draft)
      if (message) toast(message)
      await reload()
    }
    // The action's name is unique, so that the user can send the next comment without waiting.
    void commentAction.run(`comment ${createUuid()}`, () => saveInBackground(saveComment))
  }

  const isDisabled = isBusy || dirty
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
          isSending={commentAction.busy}
          onChange={changeDraft}
          onSend={sendComment}
          onDiscuss={
            onAsk &&
            (() =>
              onAsk(
                `Read the feedback for ${handoffId ? `shared artwork #${handoffId}` : `design #${designId}`}, revision ${revision}. Help me assess it and discuss improvements. Do not approve or publish anything.`,
              ))
          }
        >
          <ActionError>{commentAction.error}</ActionError>
        </FeedbackForm>
      </div>
      <ReviewDecisionForm
        review={review}
        revision={revision}
        isOlder={currentRevision !== null && currentRevision !== revision}
        isDisabled={isDisabled}
        onDecide={(decision) => void decisionAction.run(decision, () => sendDecision(decision))}
      >
        <ActionError>{decisionAction.error}</ActionError>
      </ReviewDecisionForm>
      <CreativeTaskStep
        title={`Feedback history · ${comments.length}`}
        hint="Read earlier comments and resolve completed changes"
      >
        <ActionError>{resolveAction.error}</ActionError>
        <CommentHistory
          comments={comments}
          page={page}
          pageKey={pageKey}
          resolvedById={review.resolved}
          isDisabled={isDisabled}
          onToggleResolved={(comment_id, isResolved) => {
            const decision = isResolved ? 'reopen' : 'resolve'
            void resolveAction.run(decision, () => sendDecision(decision, { comment_id }))
          }}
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
