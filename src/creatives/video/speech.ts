import { anyId, id, maybe, number, record, text, type Read } from '../../lib/read.ts'

/** One recording of what a video says: spoken by the service, or brought along. */
export const readSpeechTake = record({
  id: anyId,
  /** `approved`, `attention`, or a preview that waits for an answer. */
  status: text,
  file_id: maybe(id),
  seconds: number,
  /** How long a video with it should be. */
  suggested_seconds: number,
  message: text,
})

export type SpeechTake = Read<typeof readSpeechTake>

/** What is done about the sound before a recording is approved. */
export interface SpeechWork {
  from: 'script' | 'recording'
  /** The recording that was chosen. */
  file: number | null
  take: SpeechTake | null
  /** The words that the take was made from. */
  script: string | null
  /** The user has said that they have heard it. */
  heard: boolean
}

export const NO_SPEECH: SpeechWork = {
  from: 'script',
  file: null,
  take: null,
  script: null,
  heard: false,
}

const WORDS_PER_SECOND = 2.3
const MIN_SECONDS = 4

/** How long a script takes to be spoken, in seconds; null while there is none. */
export function speakingTime(script: string): number | null {
  const words = script.trim()
  if (!words) return null
  return Math.max(MIN_SECONDS, Math.ceil(words.split(/\s+/).length / WORDS_PER_SECOND) + 2)
}
