let context: AudioContext | null = null

/** A tone that nobody hears, played inside a press: some browsers allow later sounds only then. */
export function unlockAudio(): void {
  try {
    if (!context || context.state === 'closed') context = new AudioContext()
    if (context.state === 'suspended') void context.resume().catch(() => {})
    const tone = context.createOscillator()
    const volume = context.createGain()
    volume.gain.value = 0.001
    tone.connect(volume).connect(context.destination)
    tone.start()
    tone.stop(context.currentTime + 0.05)
  } catch {
    // Without it, sounds may still play.
  }
}
