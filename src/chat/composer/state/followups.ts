import { isNotBlank, type ComposerCore } from './core.ts'
import { cancelPromptImprovementAndClearUndo } from './promptBuilder.ts'
import { clearTextAndRestoreDraft, restoreStashedFilesAndMode } from './stash.ts'
import { restartSubmittedTextTimer } from './submittedText.ts'
import { onTypedChange } from './text.ts'

// A follow-up, which users see as an "addition", is a text that they add to the request that is
// being answered. It stays in the text field until the service has accepted it, so that it's never
// lost. In the meantime, these texts repeat a part of the field:
//
// - `unconfirmedText`: the follow-up that was sent last. If it got no response, it has to be resent
//   before anything else is sent.
// - `queuedFollowups`: follow-ups that the user has submitted since then. They wait for their turn.
// - `deliveredText`: a follow-up that was just accepted. It is now removed from the field.
//
// If the app inserts another text into the field, the user's text moves to `stashedText`, with the
// follow-ups in it.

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

/** Whether all text in the field is already being sent. */
export const isWholeTextBeingSent = (core: ComposerCore): boolean =>
  core.chat.followups.getState().isPosting && !getTextWithoutFollowups(core)

/** Returns the text in the field without the follow-ups that are already being sent or queued. */
export function getTextWithoutFollowups({ getState, chat }: ComposerCore): string {
  const { text, queuedFollowups } = getState()
  const { unconfirmedText } = chat.followups.getState()
  return [unconfirmedText, ...queuedFollowups].reduce(removePhrase, text).trim()
}

export async function sendFollowup(core: ComposerCore): Promise<void> {
  // The button for sending a follow-up is hidden in this case, but Enter still calls this function.
  if (!hasOnlyText(core)) return
  cancelPromptImprovementAndClearUndo(core)
  const { text } = core.getState()
  await waitForFollowup(core, core.chat.followups.send(text.trim()))
}

export function queueFollowup(core: ComposerCore): void {
  const followup = getTextWithoutFollowups(core)
  if (followup && hasOnlyText(core))
    core.setState(({ queuedFollowups }) => ({ queuedFollowups: [...queuedFollowups, followup] }))
}

/**
 * Whether a follow-up that got no response has to be resent before the text in the field is sent.
 * If the follow-up is in the stashed draft and no answer is running, the text in the field is sent
 * first.
 */
export function hasFollowupToResend(core: ComposerCore): boolean {
  const { unconfirmedText } = core.chat.followups.getState()
  if (!unconfirmedText) return false
  if (isFollowupMode(core)) return true
  const { text, stashedText } = core.getState()
  const isInStashedDraft =
    !containsPhrase(text, unconfirmedText) && containsPhrase(stashedText, unconfirmedText)
  return !isInStashedDraft
}

/**
 * Resends the follow-up that got no response, or discards it if the user has deleted its text.
 * Returns false if it's still unconfirmed.
 */
export async function resendOrDiscardFollowup(core: ComposerCore): Promise<boolean> {
  const { followups } = core.chat
  const { text, stashedText } = core.getState()
  const { unconfirmedText } = followups.getState()
  if ([text, stashedText].some((each) => containsPhrase(each, unconfirmedText)))
    return waitForFollowup(core, followups.resendUnconfirmedFollowup())
  followups.discardUnconfirmedFollowup()
  return true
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
  if (!containsPhrase(text, deliveredText)) return removeFromStashedDraft(core, deliveredText)
  const remainingText = removePhrase(text, deliveredText)
  onTypedChange(core, remainingText)
  if (!isNotBlank(remainingText)) {
    clearTextAndRestoreDraft(core)
    restoreStashedFilesAndMode(core)
  }
}

/**
 * If the app has replaced the text in the field since a follow-up was sent, the user's own text was
 * stashed, including the follow-up. Removes it there, so that it isn't restored.
 */
function removeFromStashedDraft(core: ComposerCore, deliveredText: string): void {
  const { undo, stashedText } = core.getState()
  const original = removePhrase(undo?.original ?? '', deliveredText)
  core.setState({
    stashedText: removePhrase(stashedText, deliveredText),
    undo: undo && isNotBlank(original) ? { ...undo, original } : null,
  })
}

function sendNextQueuedFollowup(core: ComposerCore): void {
  const { followups } = core.chat
  const { isPosting, unconfirmedText, error } = followups.getState()
  const { text, queuedFollowups } = core.getState()
  const [nextFollowup, ...laterFollowups] = queuedFollowups
  if (!nextFollowup || isPosting) return
  // If the previous follow-up was rejected or got no response, the queued ones stay in the field
  // until the user sends them again.
  const canSendNext =
    !unconfirmedText && !error && isFollowupMode(core) && containsPhrase(text, nextFollowup)
  core.setState({ queuedFollowups: canSendNext ? laterFollowups : [] })
  if (canSendNext) void waitForFollowup(core, followups.send(nextFollowup))
}

/**
 * Waits until the service has accepted or rejected a follow-up. If it was rejected, it stays in the
 * field, and what the user types next starts on a new line.
 */
async function waitForFollowup(
  core: ComposerCore,
  followupRequest: Promise<boolean>,
): Promise<boolean> {
  const isAccepted = await followupRequest
  if (!isAccepted) restartSubmittedTextTimer(core)
  return isAccepted
}

/**
 * Stops the answer. Queued follow-ups are discarded, because they belong to the stopped request.
 */
export function stopAnswerAndClearFollowups(core: ComposerCore): void {
  core.setState({ queuedFollowups: [] })
  core.chat.stop()
}

/** Removes the phrase and the whitespace after it, if the text contains it. */
const removePhrase = (text: string, phrase: string): string => {
  if (!containsPhrase(text, phrase)) return text
  const start = text.indexOf(phrase)
  return text.slice(0, start) + text.slice(start + phrase.length).trimStart()
}

/** Whether `text` contains the whole phrase, and not as a part of longer words. */
function containsPhrase(text: string, phrase: string): boolean {
  const start = text.indexOf(phrase)
  const isWordBefore = /\S$/.test(text.slice(0, start))
  const isWordAfter = /^\S/.test(text.slice(start + phrase.length))
  return start >= 0 && !isWordBefore && !isWordAfter
}
