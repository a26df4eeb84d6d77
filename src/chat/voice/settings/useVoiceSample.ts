import { useEffect, useRef, useState } from 'react'
import { browserDevice } from '../device/browserDevice.ts'
import { playToEnd } from '../engine/playToEnd.ts'
import { requestSpeech } from '../engine/requestSpeech.ts'

const SAMPLE = 'Hi there! This is what I sound like. Pretty cool, right?'

/** Lets a voice be heard. A sample that comes after its stop is dropped. */
export function useVoiceSample(onFailure: () => void) {
  const [isTesting, setTesting] = useState(false)
  const running = useRef<AbortController>(null)
  useEffect(() => () => running.current?.abort(), [])

  async function play(voice: string) {
    const current = new AbortController()
    const { signal } = current
    running.current = current
    setTesting(true)
    try {
      const sound = await requestSpeech({ text: SAMPLE, voice }, { signal })
      await playToEnd(browserDevice, sound, { signal })
    } catch (error) {
      if (!signal.aborted) {
        console.error('Voice test failed:', error)
        onFailure()
      }
    }
    if (running.current !== current) return
    running.current = null
    setTesting(false)
  }

  return {
    isTesting,
    toggle(voice: string) {
      if (!running.current) return void play(voice)
      running.current.abort()
      running.current = null
      setTesting(false)
    },
  }
}
