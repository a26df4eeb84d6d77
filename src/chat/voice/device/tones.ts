/** Resumes the audio context, or creates a new one if there is none or it was closed. */
export function resumeOrCreateAudioContext(context: AudioContext | null): AudioContext {
  const activeContext = !context || context.state === 'closed' ? new AudioContext() : context
  if (activeContext.state === 'suspended') void activeContext.resume().catch(() => {})
  return activeContext
}

interface Tone {
  pitch: number
  seconds: number
  setVolume: (gain: AudioParam) => void
}

/** Plays a tone. Returns its oscillator, which fires `ended` when the tone is over. */
export function playTone(
  context: AudioContext,
  { pitch, seconds, setVolume }: Tone,
): OscillatorNode {
  const tone = context.createOscillator()
  const volume = context.createGain()
  tone.frequency.value = pitch
  setVolume(volume.gain)
  tone.connect(volume).connect(context.destination)
  tone.start()
  tone.stop(context.currentTime + seconds)
  return tone
}

/** Plays a tone that is loud enough to count as playback for the browser, but too quiet to hear. */
export const playInaudibleTone = (context: AudioContext, seconds: number): OscillatorNode =>
  playTone(context, { pitch: 440, seconds, setVolume: (gain) => (gain.value = 0.001) })
