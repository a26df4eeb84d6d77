import type { ReadyPrompt } from '../../../kit/panels/index.ts'
import type { QuickAction, SendInput } from '../../engine/contract.ts'
import {
  attachFiles,
  attachStoredFile,
  attachPastedFilesOrLongText,
  removeAttachedFile,
  attachFilesFromPhone,
} from './attachments.ts'
import type { ComposerPorts } from './contract.ts'
import { createComposerCore, focusTextField } from './core.ts'
import { improveOrRestorePrompt, restoreReplacedText } from './improvePrompt.ts'
import { selectQuickAction, startFileAction, selectDocumentReviewAction } from './quickActions.ts'
import {
  canSendAddition,
  isFollowupMode,
  isWholeTextBeingSent,
  stopAnswerAndClearFollowups,
} from './followups.ts'
import { handleTextInput, handleUnfinishedWord } from './handleTextInput.ts'
import {
  insertMessageIntoComposer,
  prependUnsentText,
  restoreUnsentInputs,
} from './insertMessages.ts'
import { selectPrompt } from './selectPrompt.ts'
import { submitMessage, submitSpokenMessage } from './submit.ts'
import { startComposerSubscriptions } from './subscriptions.ts'
import { changeTextByUser, prefillText } from './text.ts'

/** The message that is being written. Components access it through `useComposer`. */
export type ComposerStore = ReturnType<typeof createComposerStore>

export function createComposerStore(dependencies: ComposerPorts) {
  const core = createComposerCore(dependencies)
  return {
    getState: core.getState,
    subscribe: core.subscribe,
    start: () => startComposerSubscriptions(core),

    /**
     * Handles typing in the text field. `isComposing` is true while the keyboard's input method is
     * still composing a word.
     */
    handleTextInput: (text: string, isComposing = false) =>
      isComposing ? handleUnfinishedWord(core, text) : handleTextInput(core, text),
    /** Applies any other change that the user makes to the text, such as inserting a mention. */
    onTypedChange: (text: string) => changeTextByUser(core, text),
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
    startFileAction: (action: string | undefined) => startFileAction(core, action),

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
