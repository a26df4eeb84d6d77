import { isNotBlank, type ComposerCore } from './core.ts'
import { resetPromptBuilder } from './promptBuilder.ts'
import { containsPhrase, removePhrase } from './phrases.ts'
import {
  clearTextAndRestoreDraft,
  removeFollowupFromStash,
  restoreStashedFilesAndMode,
} from './stash.ts'
import { forgetSubmittedTextSoon } from './submittedText.ts'
import { changeTextByUser } from './text.ts'

// A follow-up, which users see as an "addition", is a text that they add to the request that is
// being answered. It stays in the text field until the service has accepted it, so that it's never
// lost. For example, the user has submitted "Use blue" and "Add a logo", and is typing again:
//
//   text               "Use blue\nAdd a logo\nAnd a"
//   unconfirmedText    "Use blue"         being sent, or sent without getting a response
//   queuedFollowups    ["Add a logo"]     sent when "Use blue" has been accepted
//
// When the service accepts "Use blue", it becomes the `deliveredText` and is removed from the field.
// If the app inserts another text into the field, all of the user's text moves to `stashedText`.

/** Whether a request is being answered that accepts follow-ups. */
export function isFollowupMode({ chat }: ComposerCore): boolean {
  const { enabled, isActive } = chat.followups.getState()
  const { isSending, historyLoading } = chat.getState()
  return enabled && !historyLoading && (isSending || isActive)
}

/** Whether the button "Send addition" is displayed, which sends the text as a follow-up. */
export const canSendAddition = (core: ComposerCore): boolean =>
  isFollowupMode(core) && core.chat.followups.getState().isActive && hasOnlyText(core)

/** Whether the composer contains only text. Follow-ups can't have files or a mode. */
function hasOnlyText({ getState }: ComposerCore): boolean {
  const { text, files, mode } = getState()
  return isNotBlank(text) && files.length === 0 && mode === null
}

/** Whether "Send addition" is disabled, because all text in the field is already being sent. */
export const isWholeTextBeingSent = (core: ComposerCore): boolean =>
  canSendAddition(core) &&
  core.chat.followups.getState().isPosting &&
  !getTextWithoutFollowups(core)

/** Returns the text in the field without the follow-ups that are already being sent or queued. */
export function getTextWithoutFollowups({ getState, chat }: ComposerCore): string {
  const { text, queuedFollowups } = getState()
  const { unconfirmedText } = chat.followups.getState()
  return [unconfirmedText, ...queuedFollowups].reduce(removePhrase, text).trim()
}

export async function sendFollowup(core: ComposerCore): Promise<void> {
  // The button for sending a follow-up is hidden in this case, but Enter still calls this function.
  if (!hasOnlyText(core)) return
  resetPromptBuilder(core)
  const { text } = core.getState()
  await waitForFollowup(core, core.chat.followups.send(text.trim()))
}

export function queueFollowup(core: ComposerCore): void {
  const followup = getTextWithoutFollowups(core)
  if (followup && hasOnlyText(core))
    core.setState(({ queuedFollowups }) => ({ queuedFollowups: [...queuedFollowups, followup] }))
}

/** Removes delivered follow-ups from the text field and sends the next queued one. */
export function processFollowups(core: ComposerCore): void {
  // Don't change the text while the user is composing a word with the keyboard's input method
  // (IME). Otherwise, the keyboard would insert the word twice.
  if (core.textBeforeComposition !== null) return
  removeDeliveredFollowup(core)
  sendNextQueuedFollowup(core)
}

function removeDeliveredFollowup(core: ComposerCore): void {
  const deliveredText = core.chat.followups.takeDeliveredText()
  if (!deliveredText) return
  const { text } = core.getState()
  if (!containsPhrase(text, deliveredText)) return removeFollowupFromStash(core, deliveredText)
  changeTextByUser(core, removePhrase(text, deliveredText))
  if (isNotBlank(core.getState().text)) return
  clearTextAndRestoreDraft(core)
  restoreStashedFilesAndMode(core)
}

function sendNextQueuedFollowup(core: ComposerCore): void {
  const { followups } = core.chat
  const { isPosting, unconfirmedText, error } = followups.getState()
  const { text, queuedFollowups } = core.getState()
  const [nextFollowup, ...laterFollowups] = queuedFollowups
  if (!nextFollowup || isPosting) return
  const wasPreviousAccepted = !unconfirmedText && !error
  const canSendNext =
    wasPreviousAccepted && containsPhrase(text, nextFollowup) && isFollowupMode(core)
  // If the next follow-up can't be sent, all of them stay in the field until the user submits them
  // again.
  core.setState({ queuedFollowups: canSendNext ? laterFollowups : [] })
  if (canSendNext) void waitForFollowup(core, followups.send(nextFollowup))
}

/**
 * Waits until the service has accepted or rejected a follow-up. If it was rejected, it stays in the
 * field, and what the user types next starts on a new line.
 */
export async function waitForFollowup(
  core: ComposerCore,
  followupRequest: Promise<boolean>,
): Promise<boolean> {
  const isAccepted = await followupRequest
  if (!isAccepted) forgetSubmittedTextSoon(core)
  return isAccepted
}

/**
 * Stops the answer. Queued follow-ups are discarded, because they belong to the stopped request.
 */
export function stopAnswerAndClearFollowups(core: ComposerCore): void {
  core.setState({ queuedFollowups: [] })
  core.chat.stop()
}
