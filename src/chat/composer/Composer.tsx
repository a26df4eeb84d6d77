import { ArrowUp, Square } from 'lucide-react'
import { useEffect, useRef, type FormEvent, type KeyboardEvent } from 'react'
import { personaName } from '../../lib/session.ts'
import { useChat, useChatStore } from '../useChat.tsx'
import { isPhoneWidth } from '../phoneWidth.ts'
import { MicrophoneButton } from '../voice/MicrophoneButton.tsx'
import { VoiceSwitch } from '../voice/VoiceSwitch.tsx'
import { useSpokenInput } from '../voice/useSpokenInput.ts'
import { useDraft } from './useDraft.ts'

export function Composer() {
  const chat = useChatStore()
  const isSending = useChat((state) => state.isSending)
  const isLoading = useChat((state) => state.historyLoading)
  const pending = useChat((state) => state.pendingInput)
  const field = useRef<HTMLTextAreaElement>(null)
  const { text, setText, takeBack, submit } = useDraft(chat)
  useSpokenInput({ submit: () => null, takeBack })
  const name = personaName()

  useEffect(() => {
    if (pending === null) return
    setText(chat.takePendingInput() ?? '')
    field.current?.focus()
  }, [chat, pending, setText])
  useEffect(() => fitHeight(field.current), [text])

  const send = (event: FormEvent | KeyboardEvent) => {
    event.preventDefault()
    if (!isSending && !isLoading) void submit()
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return
    // On a phone, Enter breaks the line and the button sends.
    if (event.key === 'Enter' && !event.shiftKey && !isPhoneWidth()) send(event)
    if (event.key === 'Escape' && isSending) {
      event.preventDefault()
      chat.stop()
    }
  }

  return (
    <form className="qv-thread-composer" onSubmit={send}>
      <div className="qv-composer-frame qv-shape-composer">
        <textarea
          ref={field}
          rows={1}
          className="qv-shape-composer"
          aria-label="Message"
          placeholder={`Message ${name}…`}
          value={text}
          disabled={isLoading}
          onChange={(event) => setText(event.target.value)}
          onKeyDown={onKeyDown}
        />
        <VoiceSwitch />
        <MicrophoneButton disabled={isLoading} />
        {isSending ? (
          <button
            type="button"
            className="qv-composer-send qv-shape-composer-control"
            aria-label="Stop current response"
            title="Stop current response"
            onClick={chat.stop}
          >
            <Square size={16} fill="currentColor" aria-hidden />
          </button>
        ) : (
          <button
            type="submit"
            className="qv-composer-send qv-shape-composer-control"
            aria-label="Send message"
            title="Send message"
            disabled={isLoading || !text.trim()}
          >
            <ArrowUp size={20} aria-hidden />
          </button>
        )}
      </div>
      <p className="qv-composer-note">{name} AI isn't perfect — always verify critical details.</p>
    </form>
  )
}

/** The field grows with its text, up to a part of the window. */
function fitHeight(field: HTMLTextAreaElement | null) {
  if (!field) return
  const limit = Math.min(Math.max(0.4 * window.innerHeight, 120), 300)
  field.style.height = 'auto'
  field.style.height = `${Math.min(field.scrollHeight, limit)}px`
  field.style.overflowY = field.scrollHeight > limit ? 'auto' : 'hidden'
}
