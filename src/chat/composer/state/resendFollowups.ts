import type { ComposerCore } from './core.ts'
import { getTextWithoutFollowups, isFollowupMode, waitForFollowup } from './followups.ts'
import { containsPhrase } from './phrases.ts'

// If the response to a follow-up is lost, it isn't known whether the service has received it. It
// stays in the text field, and is resent when the user submits the field again. For example, the
// field contains "Use blue\nAdd a logo", and "Use blue" got no response:
//
// - If the service accepts "Use blue" now, it's removed from the field, and "Add a logo" is sent.
// - If the service rejects it, the whole text is sent again. It's a new message if the answer has
//   ended.

/** Whether a follow-up has to be resent before the text in the field can be sent. */
export function hasFollowupToResend(core: ComposerCore): boolean {
  const { unconfirmedText } = core.chat.followups.getState()
  if (!unconfirmedText) return false
  const { text, stashedText } = core.getState()
  const isOnlyInStash =
    !containsPhrase(text, unconfirmedText) && containsPhrase(stashedText, unconfirmedText)
  // If no answer is running, a follow-up in the stashed draft can wait until the draft is restored.
  return !isOnlyInStash || isFollowupMode(core)
}

/**
 * Resends the follow-up, and then calls `sendRest` to send the text that is left in the field. The
 * text isn't sent if the user has kept typing or has switched conversations in the meantime.
 */
export async function resendFollowups(
  core: ComposerCore,
  sendRest: () => Promise<void>,
): Promise<void> {
  const { switchCount } = core
  const { text: submittedText } = core.getState()
  const submittedRest = getTextWithoutFollowups(core)
  // Repeat this, because the user can submit the next follow-up in the meantime.
  while (hasFollowupToResend(core)) {
    const isSettled = await resendOrDiscardFollowup(core)
    const hasSwitchedConversation = switchCount !== core.switchCount
    if (!isSettled || hasSwitchedConversation) return
  }
  const { text } = core.getState()
  // Accepted follow-ups have been removed from the text. Rejected ones are still in it.
  const isUnchangedByUser = text === submittedText || text.trim() === submittedRest
  // Don't `await` anything before this call, because the text could change again.
  if (isUnchangedByUser) await sendRest()
}

/**
 * Resends the follow-up, or discards it if the user has deleted its text. Returns false if it got
 * no response again.
 */
async function resendOrDiscardFollowup(core: ComposerCore): Promise<boolean> {
  const { followups } = core.chat
  const { unconfirmedText } = followups.getState()
  const { text, stashedText } = core.getState()
  const isStillInComposer =
    containsPhrase(text, unconfirmedText) || containsPhrase(stashedText, unconfirmedText)
  if (isStillInComposer) return waitForFollowup(core, followups.resendUnconfirmedFollowup())
  followups.discardUnconfirmedFollowup()
  return true
}
