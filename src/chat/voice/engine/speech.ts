import type { VoiceCore } from './core.ts'

/** Ends all speech and its preparation. */
export function stopSpeech(voice: VoiceCore): void {
  voice.status.reset()
}
