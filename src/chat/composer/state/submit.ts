import { cancelDraftUpload } from '../../engine/drafts/draftUploads.ts'
import type { RejectionReason, SendInput } from '../../engine/contract.ts'
import { isNotBlank, isChatBusy, type ComposerCore } from './core.ts'
import { forgetSentFiles, rememberConversationFiles } from './conversationFiles.ts'
import { isFollowupMode, queueFollowup, sendFollowup } from './followups.ts'
import { handleTextInput } from './handleTextInput.ts'
import { prependUnsentText } from './insertMessages.ts'
import { resetPromptBuilder } from './promptBuilder.ts'
import { hasFollowupToResend, resendFollowups } from './resendFollowups.ts'
import { clearTextAndRestoreDraft, restoreStashedFilesAndMode } from './stash.ts'
import { rememberSubmittedText } from './submittedText.ts'

/**
 * Sends the content of the composer. While the assistant is answering, the text is sent as a
 * follow-up to the running request.
 */
export async function submitMessage(core: ComposerCore): Promise<void> {
  // A phone's keyboard may still be composing the last word. Treat the word as finished.
  if (core.textBeforeComposition !== null) handleTextInput(core, core.getState().text)
  const { text, wasDraftJustRestored } = core.getState()
  if (core.chat.getState().historyLoading || wasDraftJustRestored) return
  rememberSubmittedText(core, text)
  const isSendingFollowup = core.chat.followups.getState().isPosting
  if (isFollowupMode(core) && isSendingFollowup) return queueFollowup(core)
  core.setState({ queuedFollowups: [] })
  const sendText = () => (isFollowupMode(core) ? sendFollowup(core) : sendNewMessage(core))
  return hasFollowupToResend(core) ? resendFollowups(core, sendText) : sendText()
}

async function sendNewMessage(core: ComposerCore): Promise<void> {
  const { text, files } = core.getState()
  if (isChatBusy(core) || (!isNotBlank(text) && files.length === 0)) return
  resetPromptBuilder(core)
  clearTextAndRestoreDraft(core)
  await sendComposerContent(core, { text: text.trim() })
}

/**
 * Sends spoken text with the attached files. Typed text stays in the field. Returns null if no
 * message can be sent at the moment.
 */
export function submitSpokenMessage(
  core: ComposerCore,
  text: string,
  voiceDetails: NonNullable<SendInput['spoken']>,
): Promise<true | RejectionReason> | null {
  const isEmpty = !isNotBlank(text) && core.getState().files.length === 0
  return isEmpty || isChatBusy(core)
    ? null
    : sendComposerContent(core, { text: text.trim(), spoken: voiceDetails })
}

/** Sends the text with the files and mode. If the message is rejected, all of them are restored. */
async function sendComposerContent(
  core: ComposerCore,
  input: SendInput,
): Promise<true | RejectionReason> {
  const { switchCount } = core
  const { files, mode } = core.getState()
  const conversation = core.chat.getState()
  forgetSentFiles(core, files)
  const sending = core.chat.send({
    ...input,
    files: [...files],
    ...(mode && { quickAction: mode }),
  })
  core.setState({ files: [], mode: null })
  restoreStashedFilesAndMode(core)
  const result = await sending.accepted
  if (result === true) return result
  prependUnsentText(core, input.text)
  if (core.getState().text === input.text) rememberSubmittedText(core, input.text)
  const hasSwitchedConversation = switchCount !== core.switchCount
  if (hasSwitchedConversation) {
    files.forEach(cancelDraftUpload)
    rememberConversationFiles(core, conversation, files)
  } else {
    core.setState((state) => ({ files: [...files, ...state.files], mode: state.mode ?? mode }))
  }
  return result
}
