import { ArrowUp, Square } from 'lucide-react'
import { useIsPhoneWidth } from '../phoneWidth.ts'
import { useChatState } from '../useChatState.tsx'
import { isNotBlank } from './state/core.ts'
import { useFollowupSendingState, useComposer, useComposerStore } from './useComposer.ts'

interface SendButtonsProps {
  isNarrow: boolean
  /** Whether a request is being answered. The user can then stop it, but not send a new message. */
  isAnswering: boolean
  /**
   * Whether to ignore clicks because the buttons have just changed. Such a click was probably meant
   * for the previous button.
   */
  shouldIgnoreClicks: boolean
}

/**
 * Buttons to send a message, to send a follow-up to the request that is being answered, and to stop
 * the answer.
 */
export function SendAndStopButtons({
  isNarrow,
  isAnswering,
  shouldIgnoreClicks,
}: SendButtonsProps) {
  const isLoading = useChatState((state) => state.historyLoading)
  const hasContent = useComposer(({ text, files }) => isNotBlank(text) || files.length > 0)
  const { canSendAddition, isWholeTextBeingSent } = useFollowupSendingState()
  if (isNarrow && !hasContent && !isAnswering) return null
  const isSendButtonVisible = !isAnswering || canSendAddition
  const label = canSendAddition ? 'Send addition' : 'Send message'
  return (
    <>
      {isAnswering && <StopButton disabled={isLoading} shouldIgnoreClicks={shouldIgnoreClicks} />}
      {isSendButtonVisible && (
        <button
          type="submit"
          className="qv-composer-send qv-shape-composer-control"
          aria-label={label}
          title={label}
          data-empty={!hasContent || undefined}
          disabled={isLoading || isWholeTextBeingSent}
          aria-disabled={shouldIgnoreClicks || undefined}
          onClick={(event) => {
            if (shouldIgnoreClicks) event.preventDefault()
          }}
        >
          <ArrowUp size={20} aria-hidden />
        </button>
      )}
    </>
  )
}

/**
 * Button that stops the answer. It is a separate element instead of another state of the send
 * button, because otherwise a click that began on "Send" could end on "Stop".
 */
function StopButton({
  disabled,
  shouldIgnoreClicks,
}: {
  disabled: boolean
  shouldIgnoreClicks: boolean
}) {
  const composer = useComposerStore()
  const isOnPhone = useIsPhoneWidth()
  const stopAnswer = () => {
    if (shouldIgnoreClicks) return
    composer.stopAnswer()
    if (!isOnPhone) composer.focusTextField()
  }
  return (
    <button
      type="button"
      className="qv-composer-send qv-shape-composer-control"
      aria-label="Stop current response"
      title="Stop current response"
      disabled={disabled}
      aria-disabled={shouldIgnoreClicks || undefined}
      onClick={stopAnswer}
    >
      <Square size={16} fill="currentColor" aria-hidden />
    </button>
  )
}
