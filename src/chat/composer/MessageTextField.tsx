import { useRef, type ClipboardEvent, type KeyboardEvent } from 'react'
import { useSession } from '../../kit/data/index.ts'
import { isCtrlOrCmdShortcut } from '../../lib/keys.ts'
import { personaName } from '../../lib/session.ts'
import { useIsPhoneWidth } from '../phoneWidth.ts'
import { useChatState, useChatStore } from '../useChatState.tsx'
import { MentionPicker } from './mentions/MentionPicker.tsx'
import { useMentions } from './mentions/useMentions.ts'
import { PromptBuilderButton } from './prompt-builder/PromptBuilderButton.tsx'
import { useIsPromptBuilderVisible } from './prompt-builder/useIsPromptBuilderVisible.ts'
import { useComposer, useComposerStore } from './useComposer.ts'
import { useAutoHeight } from './useAutoHeight.ts'
import { useRequestedSelection } from './useRequestedSelection.ts'

export function MessageTextField() {
  const chat = useChatStore()
  const composer = useComposerStore()
  const text = useComposer((state) => state.text)
  const isLoading = useChatState((state) => state.historyLoading)
  const isBuilderVisible = useIsPromptBuilderVisible()
  const isOnPhone = useIsPhoneWidth()
  const persona = useSession(personaName)
  const field = useRef<HTMLTextAreaElement>(null)
  const mentions = useMentions({ text, onChange: composer.onTypedChange, disabled: isLoading })
  useAutoHeight(field, text)
  useRequestedSelection(field)

  const sendOnEnterAndStopOnEscape = (event: KeyboardEvent) => {
    if (event.key === 'Enter' && !event.shiftKey && !isOnPhone) {
      event.preventDefault()
      // Ignore repeated events while Enter is held down: they would also send the text that appears
      // in the field next.
      if (!event.repeat) composer.submitMessage()
    }
    const { isSending, isPreparingMessage } = chat.getState()
    if (event.key === 'Escape' && (isSending || isPreparingMessage || composer.isFollowupMode())) {
      event.preventDefault()
      composer.stopAnswer()
    }
  }
  /**
   * Restores the original text with Ctrl+Z or Cmd+Z after the prompt builder has rewritten it. The
   * browser's own undo ignores changes made by the app and would restore text that the user had
   * deleted.
   */
  const restoreOriginalPromptOnUndo = (event: KeyboardEvent) => {
    const isUntouched = text && composer.getState().replacement?.rewritten === text
    if (!isUntouched || !isCtrlOrCmdShortcut('z', event.nativeEvent)) return
    event.preventDefault()
    composer.restoreOriginalText()
  }
  const handlePaste = (event: ClipboardEvent) => {
    if (composer.pasteFiles(event.clipboardData)) event.preventDefault()
  }

  return (
    <div
      className="qv-composer-field"
      data-builder-visible={isBuilderVisible}
      onKeyDownCapture={(event) => {
        mentions.onKeyDown(event)
        restoreOriginalPromptOnUndo(event)
      }}
    >
      <MentionPicker mentions={mentions} />
      <textarea
        ref={field}
        id="qv-message"
        rows={1}
        aria-label="Message"
        aria-controls={mentions.listId}
        aria-activedescendant={mentions.selectedId}
        placeholder={`Message ${persona}…`}
        value={text}
        disabled={isLoading}
        onChange={({ target, nativeEvent }) =>
          composer.handleTextInput(target.value, (nativeEvent as InputEvent).isComposing)
        }
        onCompositionEnd={({ currentTarget }) => composer.handleTextInput(currentTarget.value)}
        onKeyDown={sendOnEnterAndStopOnEscape}
        onPaste={handlePaste}
      />
      <PromptBuilderButton />
    </div>
  )
}
