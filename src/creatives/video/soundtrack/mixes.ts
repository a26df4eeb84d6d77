import type { VideoRender } from '../renderRecords.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { useVideo } from '../useVideo.ts'
import { buildTimedSoundEffect, NO_MIX } from './soundtrack.ts'
import type { SoundtrackMix } from './soundtrackMix.ts'

/** Returns a part of the user's soundtrack settings for one version of the movie. */
export const useSoundtrackMix = <Picked>(
  renderId: number,
  pick: (mix: SoundtrackMix) => Picked,
): Picked => useVideo(({ mixes }) => pick(mixes[renderId]?.current ?? NO_MIX))

/** Returns the current settings in functions that run later than the render, such as requests. */
export const getSoundtrackMix = (studio: VideoStudioCore, renderId: number): SoundtrackMix =>
  studio.getState().mixes[renderId]?.current ?? NO_MIX

export const changeSoundtrackMix = (
  studio: VideoStudioCore,
  renderId: number,
  changes: Partial<SoundtrackMix>,
): void => updateMix(studio, renderId, { current: changes })

/** Adds a sound effect that starts at this time in the movie. */
export function addSoundEffect(
  studio: VideoStudioCore,
  render: VideoRender,
  { fileId, startSeconds }: { fileId: number; startSeconds: number },
): void {
  const { effects } = getSoundtrackMix(studio, render.id)
  const newEffect = buildTimedSoundEffect(fileId, startSeconds, render)
  changeSoundtrackMix(studio, render.id, { effects: [...effects, newEffect] })
}

/**
 * Marks settings as saved that were sent to the service, so that the user isn't asked about unsaved
 * changes when leaving. What the user has changed since then stays unsaved.
 */
export const markSoundtrackMixSaved = (
  studio: VideoStudioCore,
  renderId: number,
  savedSettings: Partial<SoundtrackMix>,
): void => updateMix(studio, renderId, { original: savedSettings })

/** Applies settings that the service suggests. They don't count as unsaved changes of the user. */
export const applySuggestedSoundtrackMix = (
  studio: VideoStudioCore,
  renderId: number,
  suggestion: Partial<SoundtrackMix>,
): void => updateMix(studio, renderId, { original: suggestion, current: suggestion })

/** `original` contains the settings that were saved or suggested last, and `current` the user's. */
function updateMix(
  studio: VideoStudioCore,
  renderId: number,
  changes: { original?: Partial<SoundtrackMix>; current?: Partial<SoundtrackMix> },
) {
  const { mixes } = studio.getState()
  const { original, current } = mixes[renderId] ?? { original: NO_MIX, current: NO_MIX }
  studio.setState({
    mixes: {
      ...mixes,
      [renderId]: {
        original: { ...original, ...changes.original },
        current: { ...current, ...changes.current },
      },
    },
  })
}
