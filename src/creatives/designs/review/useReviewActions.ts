import { useState } from 'react'
import {
  useActionRunner,
  useBackgroundSaveTracker,
  useRunWithAlertAfterLeaving,
  type Action,
} from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import { createConcurrencyLimiter } from '../../../lib/createConcurrencyLimiter.ts'
import { createUuid } from '../../../lib/ids.ts'
import {
  markDraftAsSending,
  removeSentDraft,
  restoreFailedDraft,
  type ReviewDraft,
} from './drafts.ts'
import {
  sendReviewEvent,
  toAnchorPayload,
  type ReviewAction,
  type ReviewEvent,
  type ReviewTarget,
} from './review.ts'

interface ReviewActionOptions {
  /** The title of the reviewed design. */
  title: string
  target: ReviewTarget
  reload: () => Promise<boolean>
}

/** The user's actions in a review: adding comments, resolving them, and deciding on the version. */
export function useReviewActions({ title, target, reload }: ReviewActionOptions) {
  const toast = useToast(6500)
  // Comments, decisions, and the list of comments each have their own runner, so that an error is
  // shown next to the button that caused it.
  const commentAction = useActionRunner()
  const decisionAction = useActionRunner()
  const resolveAction = useActionRunner()
  const backgroundSaves = useBackgroundSaveTracker()
  const runWithAlert = useRunWithAlertAfterLeaving()
  // The user can send several comments without waiting. Sending one at a time keeps their order.
  const [runInSequence] = useState(() => createConcurrencyLimiter(1))

  /** Sends a request, and then reloads the review. The user can leave in the meantime. */
  function startRequest(runner: Action, name: string, send: () => Promise<string>) {
    const sendAndReload = async () => {
      const message = await runInSequence(send)
      if (message) toast(message)
      await reload()
    }
    void runner.run(name, () =>
      // After the user has left, the request continues, and an error is shown as an alert.
      backgroundSaves.trackSave(() => runWithAlert(`Feedback on “${title}”`, sendAndReload)),
    )
  }

  return {
    isBusy: commentAction.busy || decisionAction.busy || resolveAction.busy,
    isSendingComment: commentAction.busy,
    commentError: commentAction.error,
    decisionError: decisionAction.error,
    resolveError: resolveAction.error,

    /** Sends the comment in the form, and empties the form, so that the user can write the next one. */
    sendComment(draftKey: string, draft: ReviewDraft) {
      markDraftAsSending(draftKey, draft)
      // Actions with the same name can't run at the same time, so give each comment its own.
      startRequest(commentAction, `comment ${createUuid()}`, () =>
        sendDraftAsComment(target, draftKey, draft),
      )
    },
    decide: (decision: ReviewAction) =>
      startRequest(decisionAction, decision, () => sendReviewEvent(target, decision)),
    resolveComment: (comment_id: ReviewEvent['id']) =>
      startRequest(resolveAction, 'resolve', () =>
        sendReviewEvent(target, 'resolve', { comment_id }),
      ),
    reopenComment: (comment_id: ReviewEvent['id']) =>
      startRequest(resolveAction, 'reopen', () =>
        sendReviewEvent(target, 'reopen', { comment_id }),
      ),
  }
}

async function sendDraftAsComment(
  target: ReviewTarget,
  draftKey: string,
  draft: ReviewDraft,
): Promise<string> {
  const { text, anchor } = draft
  const fields = { text, anchor: anchor && toAnchorPayload(anchor) }
  try {
    const message = await sendReviewEvent(target, 'comment', fields)
    removeSentDraft(draftKey, draft)
    return message
  } catch (failure) {
    restoreFailedDraft(draftKey, draft)
    throw failure
  }
}
