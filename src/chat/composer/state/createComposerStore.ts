import type { ReadyPrompt } from '../../../kit/panels/index.ts'
import type { ChatState, QuickAction, SendInput } from '../../engine/contract.ts'
import {
  attachFiles,
  attachStoredFile,
  startOrCancelDraftUploads,
  loadUploadPolicy,
  attachPastedFilesOrLongText,
  removeAttachedFile,
  attachFilesFromPhone,
} from './attachments.ts'
import type { ComposerPorts } from './contract.ts'
import { createComposerCore, focusTextField, isChatBusy, type ComposerCore } from './core.ts'
import {
  isNewOrDeletedConversation,
  rememberConversationFiles,
  removeAndReturnConversationFiles,
} from './conversationFiles.ts'
import {
  cancelPromptImprovement,
  improveOrRestorePrompt,
  restoreReplacedText,
} from './promptBuilder.ts'
import {
  selectQuickAction,
  startRequestedFileAction,
  selectDocumentReviewAction,
} from './quickActions.ts'
import {
  canSendAddition,
  isFollowupMode,
  isWholeTextBeingSent,
  processFollowups,
  stopAnswerAndClearFollowups,
} from './followups.ts'
import { handleTextInput } from './handleTextInput.ts'
import {
  insertMessageIntoComposer,
  prependUnsentText,
  restoreUnsentInputs,
} from './insertMessages.ts'
import { selectPrompt } from './selectPrompt.ts'
import { submitMessage, submitSpokenMessage } from './submit.ts'
import { onTypedChange, prefillText } from './text.ts'

/** The message that is being written. Components access it through `useComposer`. */
export type ComposerStore = ReturnType<typeof createComposerStore>

export function createComposerStore(dependencies: ComposerPorts) {
  const core = createComposerCore(dependencies)
  return {
    getState: core.getState,
    subscribe: core.subscribe,
    /** Subscribes to the chat and the voice input. Returns a function that unsubscribes. */
    start: () => startComposerSubscriptions(core),

    onTypedChange: (text: string) => onTypedChange(core, text),
    handleTextInput: (text: string, isComposing = false) =>
      handleTextInput(core, text, isComposing),
    insertInput: (input: SendInput) => insertMessageIntoComposer(core, input),
    prefillText: (text: string) => prefillText(core, text),
    setExpanded: (isExpanded: boolean) => core.setState({ isExpanded }),
    focusTextField: () => focusTextField(core),

    addFiles: (files: readonly File[]) => attachFiles(core, files),
    removeFile: (file: File) => removeAttachedFile(core, file),
    pasteFiles: (clipboard: DataTransfer) => attachPastedFilesOrLongText(core, clipboard),
    attachStoredFile: (id: number, title: string) => attachStoredFile(core, id, title),
    attachFilesFromPhone: () => attachFilesFromPhone(core),

    selectQuickAction: (mode: QuickAction, prefill?: string) =>
      selectQuickAction(core, mode, prefill),
    startDocumentReview: () => selectDocumentReviewAction(core),
    clearQuickAction: () => core.setState({ mode: null }),
    startFileAction: (action: string | undefined) => startRequestedFileAction(core, action),

    improvePrompt: () => void improveOrRestorePrompt(core),
    restoreOriginalText() {
      restoreReplacedText(core)
      focusTextField(core)
    },
    dismissHint: () => core.resetFlags('hint'),
    keepEditing() {
      core.setState({ isConfirmingRestore: false })
      focusTextField(core)
    },

    isFollowupMode: () => isFollowupMode(core),
    canSendAddition: () => canSendAddition(core),
    isWholeTextBeingSent: () => isWholeTextBeingSent(core),
    submitMessage: () => void submitMessage(core),
    stopAnswer: () => stopAnswerAndClearFollowups(core),
    submitSpokenMessage: (text: string, spoken: NonNullable<SendInput['spoken']>) =>
      submitSpokenMessage(core, text, spoken),
    restoreUnsentText: (text: string) => prependUnsentText(core, text),
    restoreUnsentInputs: (inputs: readonly SendInput[]) => restoreUnsentInputs(core, inputs),
    selectPrompt: (entry: ReadyPrompt) => void selectPrompt(core, entry),
  }
}

function startComposerSubscriptions(core: ComposerCore): () => void {
  // Reset the word that a phone's keyboard was composing. If the text field was unmounted at that
  // time, `compositionend` never fired.
  core.textBeforeComposition = null
  const cleanups = [
    updateUploadsOnFileChange(core),
    switchAttachmentsOnConversationChange(core),
    core.chat.followups.subscribe(() => processFollowups(core)),
    core.voice.subscribe(() => {
      if (core.voice.getState().input !== 'idle') cancelPromptImprovement(core)
    }),
  ]
  processFollowups(core)
  loadUploadPolicy(core)
  attachFilesFromPhone(core)
  return () => {
    core.setState({ files: [], stashedFiles: null })
    cancelPromptImprovement(core)
    core.resetFlags('hint', 'promptAdded', 'promptAttention', 'wasDraftJustRestored')
    for (const stop of cleanups) stop()
  }
}

function updateUploadsOnFileChange(core: ComposerCore): () => void {
  return core.subscribe((state, previousState) => {
    const { files, mode, policy } = previousState
    const haveFilesChanged = state.files !== files || state.mode !== mode
    if (!haveFilesChanged && state.policy === policy) return
    if (haveFilesChanged) cancelPromptImprovement(core)
    startOrCancelDraftUploads(core, previousState)
    // Files shared by the phone may have been waiting for this change, because a document review
    // accepts only one file.
    attachFilesFromPhone(core)
  })
}

/**
 * When the user switches conversations, the text stays in the composer, but files stay with the
 * conversation for which they were chosen.
 */
function switchAttachmentsOnConversationChange(core: ComposerCore): () => void {
  const { chat } = core
  let lastChatState = chat.getState()
  let wasBusy = isChatBusy(core)
  return chat.subscribe(() => {
    const chatState = chat.getState()
    const previousChatState = lastChatState
    lastChatState = chatState
    if (isChatBusy(core) !== wasBusy) {
      wasBusy = !wasBusy
      cancelPromptImprovement(core)
    }
    if (isSameConversation(previousChatState, chatState)) return
    core.visit++
    const { files: attachedFiles, stashedFiles, mode } = core.getState()
    rememberConversationFiles(core, previousChatState, [
      ...attachedFiles,
      ...(stashedFiles?.files ?? []),
    ])
    const files = removeAndReturnConversationFiles(core, chatState)
    core.setState({
      files,
      // Leave the review mode if several files are attached in the new conversation, because a
      // document review accepts only one.
      mode: mode === 'review_document' && files.length > 1 ? null : mode,
      stashedFiles: null,
      undo: null,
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
