import { useEffect, useLayoutEffect, useRef } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import { makeCoveredElementsInert, isFocusLostOrOnFallback } from '../../../kit/ui/index.ts'
import { progressStatusText } from '../../engine/answer/progressStatusText.ts'
import { useChatState } from '../../useChatState.tsx'
import { useVoice, useVoiceStore } from '../useVoice.ts'
import { useVoiceStatus } from '../useVoiceStatus.ts'
import { VoiceConversationOverlay } from './VoiceConversationOverlay.tsx'
import { VoiceResponseWaiting } from './VoiceResponseWaiting.tsx'

/**
 * Full-screen view on phones for recording a message and waiting for its spoken answer. Covers the
 * conversation.
 */
export default function PhoneSurface() {
  const voice = useVoiceStore()
  const input = useVoice((state) => state.input)
  const { name, avatar_url } = useSession(({ personaProfile }) => personaProfile) ?? {}
  const isAwaited = useVoice(() => voice.status.isVisible)
  if (input === 'opening' || input === 'recording') {
    return (
      <VoiceConversationOverlay
        phase={input}
        personaName={name?.trim() || 'Quorvin'}
        personaAvatarUrl={typeof avatar_url === 'string' ? avatar_url.trim() : ''}
        onFinishRecording={voice.finishVoiceRecording}
        onCancel={voice.cancelVoiceTurn}
      />
    )
  }
  return isAwaited ? <VoiceAnswerWaitingScreen /> : null
}

function VoiceAnswerWaitingScreen() {
  const voice = useVoiceStore()
  const { status, notice, failed } = useVoiceStatus()
  const activity = useChatState((state) => state.activity)
  const isAnswering = useChatState((state) => state.isSending) || voice.status.isWaiting
  const isReading = useVoice((state) => state.readingMessageId !== null)
  const retryTranscription = useVoice((state) => state.retryTranscription)
  const lastSpokenStatusAt = useVoice((state) => state.lastSpokenStatusAt)
  const surface = useRef<HTMLDivElement>(null)
  useLayoutEffect(
    () => (surface.current ? makeCoveredElementsInert(surface.current) : undefined),
    [],
  )
  useEffect(() => {
    const opener = document.activeElement
    // Move focus to the full-screen view. This also closes the on-screen keyboard.
    surface.current?.focus({ preventScroll: true })
    return () => {
      // Only return focus to a button, because focus in a text field would open the on-screen
      // keyboard again.
      if (opener instanceof HTMLButtonElement && isFocusLostOrOnFallback())
        opener.focus({ preventScroll: true })
    }
  }, [])
  return (
    <div
      ref={surface}
      tabIndex={-1}
      className="qv-mobile-voice-surface"
      data-qv-at-side=""
      data-qv-voice-progress-handoff="answer-playback-start"
      data-qv-voice-acknowledgement-cadence="settled"
    >
      <VoiceResponseWaiting
        status={status ?? progressStatusText(activity)}
        notice={notice}
        failed={failed}
        lastSpokenStatusAt={lastSpokenStatusAt}
        onCancel={voice.cancelVoiceLoading}
        onRetry={retryTranscription ?? undefined}
        onStop={isAnswering && !isReading ? voice.stopVoiceReply : undefined}
      />
    </div>
  )
}
