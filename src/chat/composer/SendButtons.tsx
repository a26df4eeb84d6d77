import { ArrowUp, Square } from 'lucide-react'
import { useChat, useChatStore } from '../useChat.tsx'
import { hasWords } from './state/core.ts'
import { useAdditions, useComposer } from './useComposer.ts'

/** Sends, adds to the request that is being answered, or stops the answer. */
export function SendButtons({ isNarrow }: { isNarrow: boolean }) {
  const isSending = useChat((state) => state.isSending)
  const isLoading = useChat((state) => state.historyLoading)
  const hasContent = useComposer(({ text, files }) => hasWords(text) || files.length > 0)
  const { isAdding, canSend, isPosting } = useAdditions()
  const isAnswering = isSending || isAdding
  if (isNarrow && !hasContent && !isAnswering) return null
  const label = canSend ? 'Send addition' : 'Send message'
  return (
    <>
      {isAnswering && <StopButton disabled={isLoading} />}
      {(canSend || !isAnswering) && (
        <button
          type="submit"
          className="qv-composer-send qv-shape-composer-control"
          aria-label={label}
          title={label}
          disabled={isLoading || (canSend && isPosting)}
        >
          <ArrowUp size={20} aria-hidden />
        </button>
      )}
    </>
  )
}

/** Never the same element as the one that sends: a press on it must not do the other thing. */
function StopButton({ disabled }: { disabled: boolean }) {
  const chat = useChatStore()
  return (
    <button
      type="button"
      className="qv-composer-send qv-shape-composer-control"
      aria-label="Stop current response"
      title="Stop current response"
      disabled={disabled}
      onClick={chat.stop}
    >
      <Square size={16} fill="currentColor" aria-hidden />
    </button>
  )
}
