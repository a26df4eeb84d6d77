import { Square } from 'lucide-react'
import { useLayoutEffect, useState, type ComponentProps } from 'react'
import { Button, IconButton, Spinner } from '../../../kit/ui/index.ts'
import { useChat } from '../../useChat.tsx'
import { useVoice, useVoiceStore } from '../useVoice.ts'
import { useVoiceStatus } from '../useVoiceStatus.ts'
import { VoiceBars } from './VoiceBars.tsx'
import './voice-bar.css'

/** On wide screens a spoken answer takes a small bar over the composer. */
export default function VoiceBar() {
  const { status } = useVoiceStore()
  const isAwaited = useVoice(() => status.visible)
  const isSpeaking = useVoice((state) => state.isSpeaking)
  if (isAwaited) return <Preparing />
  return isSpeaking ? <Speaking /> : null
}

/** Over the composer, however much is written in it. */
function Bar(props: ComponentProps<'div'>) {
  const [composerHeight, setHeight] = useState(0)
  useLayoutEffect(() => {
    const composer = document.querySelector<HTMLElement>('.qv-thread-composer')
    if (!composer) return undefined
    const watcher = new ResizeObserver(() => setHeight(composer.offsetHeight))
    watcher.observe(composer)
    return () => watcher.disconnect()
  }, [])
  const bottom = `max(6rem, ${composerHeight}px)`
  return <div {...props} className="qv-voice-bar" role="status" style={{ bottom }} />
}

function Preparing() {
  const voice = useVoiceStore()
  const { status, failed } = useVoiceStatus()
  const isReading = useVoice((state) => state.readingMessageId !== null)
  const isAnswering = useChat((state) => state.isSending)
  return (
    <Bar data-failed={failed || undefined}>
      {!failed && <Spinner />}
      <span>{status ?? 'Preparing audio…'}</span>
      {failed && (
        <Button size="small" onClick={voice.cancelVoiceLoading}>
          Continue in text
        </Button>
      )}
      {!failed && isAnswering && !isReading && (
        <Button size="small" onClick={voice.stopVoiceReply}>
          Stop response
        </Button>
      )}
    </Bar>
  )
}

function Speaking() {
  const voice = useVoiceStore()
  return (
    <Bar>
      <VoiceBars heights={[8, 14, 8, 14]} cycleMs={500} />
      <span>Speaking...</span>
      <IconButton
        icon={<Square aria-hidden fill="currentColor" />}
        label="Stop speaking"
        onClick={voice.stopSpeech}
      />
    </Bar>
  )
}
