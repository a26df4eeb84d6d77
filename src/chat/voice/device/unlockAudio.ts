import { playInaudibleTone, resumeOrCreateAudioContext } from './tones.ts'

let context: AudioContext | null = null

/** Plays an inaudible tone during a click. Some browsers only allow later sounds after that. */
export function unlockAudio(): void {
  try {
    context = resumeOrCreateAudioContext(context)
    // Suspend the audio context after the tone, because a running one would keep the device's
    // speaker active.
    playInaudibleTone(context, 0.05).addEventListener('ended', () => void context?.suspend())
  } catch {
    // Ignore the error, because sounds may still play without this tone.
  }
}
