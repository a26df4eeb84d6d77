import { useEffect, useRef, useState } from 'react'
import { playSound } from './playSound.ts'
import { playSoundToEnd } from './playSoundToEnd.ts'
import { requestSpeechAudio, type SpeechRequest } from './requestSpeechAudio.ts'

/**
 * Plays samples of the assistant's voices: `sample.toggle('marlow', { text, voice })`. Toggling the
 * same voice again stops its sample, and toggling another one replaces it. Responses that arrive
 * after that are ignored.
 */
export function useVoiceSamplePlayer(onFailure: (failure: unknown) => void = () => {}) {
  const [sample, setSample] = useState<{ name: string; isPlaying: boolean } | null>(null)
  const [failed, setFailed] = useState<string | null>(null)
  const running = useRef<{ name: string; stop: AbortController }>(null)
  useEffect(() => () => running.current?.stop.abort(), [])

  async function playVoiceSample(name: string, speechRequest: SpeechRequest) {
    const current = { name, stop: new AbortController() }
    const { signal } = current.stop
    running.current = current
    setSample({ name, isPlaying: false })
    setFailed(null)
    try {
      const sound = await requestSpeechAudio(speechRequest, { signal })
      const onPlaying = () => setSample({ name, isPlaying: true })
      await playSoundToEnd({ play: playSound }, sound, { signal, onPlaying })
    } catch (failure) {
      if (!signal.aborted) {
        setFailed(name)
        onFailure(failure)
      }
    }
    if (running.current === current) stopVoiceSample()
  }

  function stopVoiceSample() {
    running.current?.stop.abort()
    running.current = null
    setSample(null)
  }

  return {
    /** The name of the voice whose sample is loading, or null. */
    loading: sample && !sample.isPlaying ? sample.name : null,
    playing: sample?.isPlaying ? sample.name : null,
    /**
     * The name of the voice whose sample couldn't be played, until the next sample is requested.
     */
    failed,
    stop: stopVoiceSample,
    toggle(name: string, speechRequest: SpeechRequest) {
      const wasRunning = running.current?.name === name
      stopVoiceSample()
      if (!wasRunning) void playVoiceSample(name, speechRequest)
    },
  }
}
