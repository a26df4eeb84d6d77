import { object, text } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { applySuggestedSoundtrackMix, getSoundtrackMix } from './mixes.ts'

const readSuggestion = object({
  music_prompt: text,
  effect_prompt: text,
  reason: text,
  /** What the suggestion is based on, and what it isn't. Shown to the user after the reason. */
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
  const { musicPrompt: promptBefore } = getSoundtrackMix(studio, renderId)
  const { music_prompt, effect_prompt, reason, limit } = await studio.request(
    path`videos/${videoId}/soundtrack/recommend`,
    { render_id: renderId },
    {
      takesLong: true,
      read: readSuggestion,
      fallbackMessage: 'An audio recommendation is unavailable for this video.',
    },
  )
  // If the user has typed a prompt in the meantime, keep it, and only mention the suggested music.
  const hasTypedPrompt = getSoundtrackMix(studio, renderId).musicPrompt !== promptBefore
  applySuggestedSoundtrackMix(studio, renderId, {
    suggestedEffectPrompt: effect_prompt,
    ...(music_prompt && !hasTypedPrompt && { musicPrompt: music_prompt }),
  })
  const message = `${reason || 'Suggestion ready.'} ${limit}`.trim()
  return music_prompt && hasTypedPrompt ? `${message} Suggested music: ${music_prompt}` : message
}
