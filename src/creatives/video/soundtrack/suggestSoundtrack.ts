import { record, text } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { getSoundtrackMix, markSoundtrackMixSaved } from './mixes.ts'

const readSuggestion = record({
  music_prompt: text,
  effect_prompt: text,
  reason: text,
  limit: text,
})

/**
 * Asks the service which music and effects fit the movie, fills them in, and returns a message for
 * the user.
 */
export async function suggestSoundtrack(
  studio: VideoStudioCore,
  videoId: number,
  renderId: number,
): Promise<string> {
  const { prompt: promptBefore } = getSoundtrackMix(studio, renderId)
  const { music_prompt, effect_prompt, reason, limit } = await studio.request(
    path`videos/${videoId}/soundtrack/recommend`,
    { render_id: renderId },
    {
      takesLong: true,
      read: readSuggestion,
      fallback: 'An audio recommendation is unavailable for this video.',
    },
  )
  const message = `${reason || 'Suggestion ready.'} ${limit}`.trim()
  const effect = { suggested: effect_prompt }
  // The user has typed something while the suggestion was loading. Keep their text, and only
  // mention the suggested music in the message.
  if (getSoundtrackMix(studio, renderId).prompt !== promptBefore) {
    markSoundtrackMixSaved(studio, renderId, effect, effect)
    return music_prompt ? `${message} Suggested music: ${music_prompt}` : message
  }
  const effectAndMusic = { ...effect, prompt: music_prompt || promptBefore }
  markSoundtrackMixSaved(studio, renderId, music_prompt ? effectAndMusic : effect, effectAndMusic)
  return message
}
