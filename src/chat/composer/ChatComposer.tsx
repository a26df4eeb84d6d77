import { useEffect, useRef, useState, type FormEvent, type Ref } from 'react'
import { uploadAcceptAttribute } from '../../files/index.ts'
import { joinClassNames } from '../../kit/ui/joinClassNames.ts'
import { useDebouncedValue } from '../../kit/data/index.ts'
import { useIsPhoneWidth } from '../phoneWidth.ts'
import { ChatModelPicker } from '../tools/models/ChatModelPicker.tsx'
import { WorkbenchTrigger } from '../tools/workbench/WorkbenchTrigger.tsx'
import { useChatState, useChatStore } from '../useChatState.tsx'
import { MicrophoneButton } from '../voice/MicrophoneButton.tsx'
import { VoiceResponseControls } from '../voice/VoiceResponseControls.tsx'
import { useVoiceInputInComposer } from '../voice/useVoiceInputInComposer.ts'
import { useVoice, useVoiceStore } from '../voice/useVoice.ts'
import { ComposerAddMenu } from './add-menu/ComposerAddMenu.tsx'
import { ComposerNotices } from './ComposerNotices.tsx'
import { MessageLengthWarning } from './MessageLengthWarning.tsx'
import { SendAndStopButtons } from './SendAndStopButtons.tsx'
import { createComposerStore } from './state/createComposerStore.ts'
import { isNotBlank } from './state/core.ts'
import { MessageTextField } from './MessageTextField.tsx'
import { useExternalComposerRequests } from './useExternalComposerRequests.ts'
import {
  ComposerContext,
  useFollowupSendingState,
  useComposer,
  useComposerStore,
  useIsSendingMessage,
} from './useComposer.ts'
import { useFileDropArea } from './useFileDropArea.ts'
import { useIsComposerNarrow } from './useIsComposerNarrow.ts'
import { usePersistedMessageDraft } from './usePersistedMessageDraft.ts'
import './composer.css'

/** The form below the conversation in which the user writes messages. */
export function ChatComposer() {
  const chat = useChatStore()
  const voice = useVoiceStore()
  const [composer] = useState(() => createComposerStore({ chat, voice }))
  useEffect(() => composer.start(), [composer])
  useVoiceInputInComposer({
    submit: composer.submitSpokenMessage,
    restoreUnsentText: composer.restoreUnsentText,
  })
  return (
    <ComposerContext value={composer}>
      <ComposerForm />
    </ComposerContext>
  )
}

function ComposerForm() {
  const composer = useComposerStore()
  const needsAttention = useComposer((state) => state.promptAttention)
  const isExpanded = useComposer((state) => state.isExpanded)
  const form = useRef<HTMLFormElement>(null)
  const isOnPhone = useIsPhoneWidth()
  const isNarrow = useIsComposerNarrow(form)
  const fileInput = useRef<HTMLInputElement>(null)
  const openFileDialog = () => {
    // Focus the text field, so that the user can keep typing after the file dialog closes.
    if (!isOnPhone) composer.focusTextField()
    const allowsMultipleFiles = composer.getState().mode !== 'review_document'
    openFileChooser(fileInput.current, allowsMultipleFiles)
  }
  usePersistedMessageDraft()
  useExternalComposerRequests(openFileDialog)
  const isDropTarget = useFileDropArea()

  const handleSubmit = (event: FormEvent) => {
    event.preventDefault()
    composer.submitMessage()
    // Don't focus the text field on phones, because this would open the keyboard, which covers the
    // answer.
    if (!isOnPhone) composer.focusTextField()
  }

  return (
    <form
      ref={form}
      data-narrow={isNarrow}
      data-awaits-drop={isDropTarget}
      className={joinClassNames(
        'qv-thread-composer',
        needsAttention && 'qv-prompt-template-attention',
      )}
      onSubmit={handleSubmit}
    >
      <ComposerNotices />
      <div
        className="qv-composer-frame qv-shape-composer"
        data-qv-expanded={isNarrow || isExpanded}
      >
        <ComposerAddMenu onPickFile={openFileDialog} />
        <MessageTextField />
        {isNarrow && <ComposerTools />}
        <ComposerActions isNarrow={isNarrow} />
      </div>
      {!isOnPhone && (
        <div className="qv-composer-foot">
          <p>Quorvin AI isn't perfect — always verify critical details.</p>
          <MessageLengthWarning />
          {!isNarrow && <ComposerTools />}
        </div>
      )}
      <HiddenFileInput ref={fileInput} />
    </form>
  )
}

/** The model selector and the button that opens the workbench. */
const ComposerTools = () => (
  <div className="qv-composer-tools">
    <ChatModelPicker compact />
    <WorkbenchTrigger />
  </div>
)

/** How long buttons ignore clicks after they have changed under the pointer, in milliseconds. */
const IGNORE_CLICKS_MS = 500

function ComposerActions({ isNarrow }: { isNarrow: boolean }) {
  const isSending = useIsSendingMessage()
  const { isFollowupMode, canSendAddition } = useFollowupSendingState()
  // After a reload, the service may still be answering a request that this page isn't sending.
  const isAnswering = isSending || isFollowupMode
  // This text changes whenever the buttons change.
  const shouldIgnoreClicks = useHasJustChanged(`${isAnswering} ${canSendAddition}`)
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- only prevents a change of focus
    <div
      className="qv-composer-actions"
      onMouseDown={(event) => {
        if (shouldIgnoreClicks) event.preventDefault()
      }}
    >
      <VoiceResponseControls />
      <ComposerMicrophone isNarrow={isNarrow} shouldIgnoreClicks={shouldIgnoreClicks} />
      <SendAndStopButtons
        isNarrow={isNarrow}
        isAnswering={isAnswering}
        shouldIgnoreClicks={shouldIgnoreClicks}
      />
    </div>
  )
}

function useHasJustChanged(value: string): boolean {
  return useDebouncedValue(value, IGNORE_CLICKS_MS) !== value
}

interface MicrophoneProps {
  isNarrow: boolean
  shouldIgnoreClicks: boolean
}

/**
 * In a narrow composer, the microphone makes room for the send button as soon as there is text. It
 * stays visible while it's listening, because no other button can stop that.
 */
function ComposerMicrophone({ isNarrow, shouldIgnoreClicks }: MicrophoneProps) {
  const hasText = useComposer((state) => isNotBlank(state.text))
  const isSending = useIsSendingMessage()
  const isLoading = useChatState((state) => state.historyLoading)
  const isIdle = useVoice((state) => state.input === 'idle')
  const { isFollowupMode } = useFollowupSendingState()
  if (isNarrow && isIdle && (hasText || isSending)) return null
  return (
    <MicrophoneButton
      disabled={isLoading || isFollowupMode}
      shouldIgnoreClicks={shouldIgnoreClicks}
    />
  )
}

function HiddenFileInput({ ref }: { ref: Ref<HTMLInputElement> }) {
  const composer = useComposerStore()
  const policy = useComposer((state) => state.policy)
  const isReview = useComposer((state) => state.mode === 'review_document')
  return (
    <input
      ref={ref}
      type="file"
      hidden
      multiple={!isReview}
      aria-label="Files to attach"
      accept={uploadAcceptAttribute(policy)}
      onChange={({ currentTarget }) => {
        const files = [...(currentTarget.files ?? [])]
        // Reset the input. Otherwise, choosing the same file again wouldn't fire `change`.
        currentTarget.value = ''
        composer.addFiles(files)
      }}
    />
  )
}

function openFileChooser(fileInput: HTMLInputElement | null, allowsMultipleFiles: boolean): void {
  if (!fileInput) return
  // Set the attribute directly. The file dialog opens before React has rendered the new mode of the
  // composer, which determines whether several files can be chosen.
  fileInput.multiple = allowsMultipleFiles
  fileInput.click()
}
