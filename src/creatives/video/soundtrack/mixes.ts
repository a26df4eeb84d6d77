import type { SoundtrackMix } from '../edits.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { useVideo } from '../useVideo.ts'
import { NO_MIX } from './soundtrack.ts'

/** Returns a part of the user's soundtrack settings for one version of the movie. */
export const useSoundtrackMix = <Picked>(
  renderId: number,
  pick: (mix: SoundtrackMix) => Picked,
): Picked => useVideo(({ mixes }) => pick(mixes[renderId]?.current ?? NO_MIX))

export const getSoundtrackMix = (studio: VideoStudioCore, renderId: number): SoundtrackMix =>
  studio.getState().mixes[renderId]?.current ?? NO_MIX

export const changeSoundtrackMix = (
  studio: VideoStudioCore,
  renderId: number,
  change: Partial<SoundtrackMix>,
): void => mergeSoundtrackMixChanges(studio, renderId, {}, change)

/**
 * Marks soundtrack settings as saved, so that the user isn't asked about unsaved changes when
 * leaving. Used for settings that come from the service or were sent to it.
 */
export const markSoundtrackMixSaved = (
  studio: VideoStudioCore,
  renderId: number,
  savedChanges: Partial<SoundtrackMix>,
  currentChanges: Partial<SoundtrackMix> = {},
): void => mergeSoundtrackMixChanges(studio, renderId, savedChanges, currentChanges)

function mergeSoundtrackMixChanges(
  studio: VideoStudioCore,
  renderId: number,
  savedChanges: Partial<SoundtrackMix>,
  currentChanges: Partial<SoundtrackMix>,
) {
  const { mixes } = studio.getState()
  const { original, current } = mixes[renderId] ?? { original: NO_MIX, current: NO_MIX }
  studio.set({
    mixes: {
      ...mixes,
      [renderId]: {
        original: { ...original, ...savedChanges },
        current: { ...current, ...currentChanges },
      },
    },
  })
}
