import type { SoundtrackMix } from '../edits.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { useVideo } from '../useVideo.ts'
import { NO_MIX } from './soundtrack.ts'

/** Returns the part of this version's soundtrack settings that `pick` selects. */
export const useMix = <Picked>(render: number, pick: (mix: SoundtrackMix) => Picked): Picked =>
  useVideo(({ mixes }) => pick(mixes[render]?.current ?? NO_MIX))

export const getMix = (studio: VideoStudioCore, render: number): SoundtrackMix =>
  studio.getState().mixes[render]?.current ?? NO_MIX

export const changeMix = (
  studio: VideoStudioCore,
  render: number,
  change: Partial<SoundtrackMix>,
): void => updateMix(studio, render, {}, change)

/**
 * Marks soundtrack settings as saved, so that the user isn't asked about unsaved changes when
 * leaving. Used for settings that come from the service or were sent to it.
 */
export const markMixSaved = (
  studio: VideoStudioCore,
  render: number,
  savedPart: Partial<SoundtrackMix>,
  change: Partial<SoundtrackMix> = {},
): void => updateMix(studio, render, savedPart, change)

function updateMix(
  studio: VideoStudioCore,
  render: number,
  savedPart: Partial<SoundtrackMix>,
  change: Partial<SoundtrackMix>,
) {
  const { mixes } = studio.getState()
  const { original, current } = mixes[render] ?? { original: NO_MIX, current: NO_MIX }
  studio.set({
    mixes: {
      ...mixes,
      [render]: { original: { ...original, ...savedPart }, current: { ...current, ...change } },
    },
  })
}
