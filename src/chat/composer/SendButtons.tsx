import { ArrowUp, Square } from 'lucide-react'
import { useChat, useChatStore } from '../useChat.tsx'
import { hasWords } from './state/core.ts'
import { useAdditions, useComposer } from './useComposer.ts'

/** Sends, adds to the request that is being answered, or stops the answer. */
export function SendButtons({ isNarrow }: { isNarrow: boolean }) {
  const chat = useChatStore()
  const isSending = useChat((state) => state.isSending)
  const isLoading = useChat((state) => state.historyLoading)
  const hasContent = useComposer(({ text, files }) => hasWords(text) || files.length > 0)
  const { isAdding, canSend, isPosting } = useAdditions()
  const isAnswering = isSending || isAdding
  if (isNarrow && !hasContent && !isAnswering) return null
  const stops = isAnswering && !canSend
  const label = stops ? STOP : canSend ? 'Send addition' : 'Send message'
  return (
    <>
      {canSend && <StopButton />}
      {/* One button for both, so that it keeps the focus. */}
      <button
        type={stops ? 'button' : 'submit'}
        className="qv-composer-send qv-shape-composer-control"
        aria-label={label}
        title={label}
        disabled={isLoading || (canSend && isPosting)}
        onClick={stops ? chat.stop : undefined}
      >
        {stops ? <StopIcon /> : <ArrowUp size={20} aria-hidden />}
      </button>
    </>
  )
}

const STOP = 'Stop current response'
const StopIcon = () => <Square size={16} fill="currentColor" aria-hidden />

function StopButton() {
  const chat = useChatStore()
  return (
    <button
      type="button"
      className="qv-composer-send qv-shape-composer-control"
      aria-label={STOP}
      title={STOP}
      onClick={chat.stop}
    >
      <StopIcon />
    </button>
  )
}
