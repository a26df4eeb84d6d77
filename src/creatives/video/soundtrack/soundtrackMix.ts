/** A sound effect at a certain time in the movie. */
export interface TimedEffect {
  file_id: number
  /** Time in the movie at which the effect starts, in seconds. */
  at: number
  /** Volume of the effect, from 0 to 1. */
  volume: number
}

/** The user's settings for the movie's next soundtrack. */
export interface SoundtrackMix {
  /** What newly generated music should sound like. */
  musicPrompt: string
  musicModelId: string
  music_file_id: number | null
  music_volume: number
  effects: readonly TimedEffect[]
  /** The numbers of the shots whose original sound is included. */
  native_shots: readonly number[]
  /** A sound effect that the service has suggested. */
  suggestedEffectPrompt: string
}
