import type { ChatState } from '../../engine/contract.ts'
import { attachFilesFromPhone, loadUploadPolicy, startOrCancelDraftUploads } from './attachments.ts'
import {
  isNewOrDeletedConversation,
  rememberConversationFiles,
  removeAndReturnConversationFiles,
} from './conversationFiles.ts'
import { isChatBusy, type ComposerCore } from './core.ts'
import { processFollowups } from './followups.ts'
import { cancelPromptImprovement } from './promptBuilder.ts'

/**
 * Lets the composer react to the chat, to the voice input and to its own attachments. Returns a
 * function that stops this.
 */
export function startComposerSubscriptions(core: ComposerCore): () => void {
  // Reset the word that a phone's keyboard was composing. If the text field was unmounted at that
  // time, `compositionend` never fired.
  core.textBeforeComposition = null
  const cleanups = [
    updateUploadsOnFileChange(core),
    cancelPromptImprovementOnSendOrLoad(core),
    switchFilesOnConversationChange(core),
    core.chat.followups.subscribe(() => processFollowups(core)),
    core.voice.subscribe(() => {
      if (core.voice.getState().input !== 'idle') cancelPromptImprovement(core)
    }),
  ]
  processFollowups(core)
  loadUploadPolicy(core)
  // Other apps may have shared files before the composer was displayed.
  attachFilesFromPhone(core)
  return () => {
    core.setState({ files: [], stashedFilesAndMode: null })
    cancelPromptImprovement(core)
    core.resetFlags('hint', 'promptAdded', 'promptAttention', 'wasDraftJustRestored')
    for (const stop of cleanups) stop()
  }
}

function updateUploadsOnFileChange(core: ComposerCore): () => void {
  return core.subscribe((state, previous) => {
    const haveFilesChanged = state.files !== previous.files || state.mode !== previous.mode
    if (!haveFilesChanged && state.policy === previous.policy) return
    if (haveFilesChanged) cancelPromptImprovement(core)
    startOrCancelDraftUploads(core, previous)
    // Files shared by the phone may have been waiting for this change, because a document review
    // accepts only one file.
    attachFilesFromPhone(core)
  })
}

/** Cancels a pending suggestion when the chat starts or stops sending a message or loading. */
function cancelPromptImprovementOnSendOrLoad(core: ComposerCore): () => void {
  let wasBusy = isChatBusy(core)
  return core.chat.subscribe(() => {
    if (isChatBusy(core) === wasBusy) return
    wasBusy = !wasBusy
    cancelPromptImprovement(core)
  })
}

/**
 * When the user switches conversations, the text stays in the composer, but files stay with the
 * conversation for which they were chosen.
 */
function switchFilesOnConversationChange(core: ComposerCore): () => void {
  let lastChatState = core.chat.getState()
  return core.chat.subscribe(() => {
    const previousChat = lastChatState
    const currentChat = core.chat.getState()
    lastChatState = currentChat
    if (isSameConversation(previousChat, currentChat)) return
    core.switchCount++

    const { files: previousFiles, stashedFilesAndMode, mode } = core.getState()
    // Files of the user's draft, if a text inserted by the app has replaced the draft.
    const stashedFiles = stashedFilesAndMode?.files ?? []
    rememberConversationFiles(core, previousChat, [...previousFiles, ...stashedFiles])
    const files = removeAndReturnConversationFiles(core, currentChat)
    // A document review accepts only one file.
    const isModePossible = mode !== 'review_document' || files.length <= 1
    core.setState({
      files,
      mode: isModePossible ? mode : null,
      stashedFilesAndMode: null,
      replacement: null,
      queuedFollowups: [],
    })
    cancelPromptImprovement(core)
  })
}

/**
 * Whether both states belong to the same conversation. A new conversation stays the same one when
 * it gets its ID, or when it is restarted without messages.
 */
function isSameConversation(previous: ChatState, current: ChatState): boolean {
  if (isNewOrDeletedConversation(previous) && isNewOrDeletedConversation(current))
    return previous.newThreadDestination.projectId === current.newThreadDestination.projectId
  return previous.visitCount === current.visitCount
}
