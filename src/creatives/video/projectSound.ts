import { isFootageGeneratedFromRecording, type VideoOptions } from './options.ts'
import {
  mergeProductionSettings,
  resetSettingToAutomatic,
  type VideoProduction,
  type VideoProject,
} from './project.ts'
import { NARRATED, withoutRecording } from './projectRecording.ts'

/**
 * What the scenes of a video sound like. In the brief, this is a combination of two settings:
 *
 *     narrated   narration 'voice'      native_audio false
 *     original   narration 'captions'   native_audio true
 *     silent     narration 'captions'   native_audio false
 *
 * If the service has chosen captions instead of the user, the full editor still shows "narrated".
 *
 * All functions in this file follow two rules: lip sync requires a narration, and a video with
 * original sound has none.
 */
export type SceneSound = 'narrated' | 'original' | 'silent'

/**
 * Returns the sound that the full editor shows as selected. For simple videos, use
 * `getSceneSoundOfSimpleVideo`, which can return another one for the same project.
 */
export function getSceneSoundInFullEditor({ production }: VideoProject): SceneSound {
  if (production.native_audio) return 'original'
  const isSilent =
    production.narration === 'captions' && production.manual_fields.includes('narration')
  return isSilent ? 'silent' : 'narrated'
}

/** Sets the sound in the full editor. Lip sync is turned off if there is no narration. */
export const withSceneSound = (project: VideoProject, sound: SceneSound): VideoProject =>
  mergeProductionSettings(
    project,
    {
      narration: sound === 'narrated' ? 'voice' : 'captions',
      native_audio: sound === 'original',
      ...(sound !== 'narrated' && { lip_sync: false }),
    },
    ['narration'],
  )

/**
 * Returns the sound of a video in the "Simple video" workflow. A video with captions and without
 * original sound is always silent there.
 */
export const getSceneSoundOfSimpleVideo = ({ production }: VideoProject): SceneSound => {
  if (production.native_audio) return 'original'
  return production.narration === 'voice' ? 'narrated' : 'silent'
}

/**
 * Sets the sound of a video in the "Simple video" workflow. The recording is removed if there is no
 * narration.
 */
export function withSceneSoundOfSimpleVideo(
  project: VideoProject,
  sound: SceneSound,
  options: VideoOptions | null,
): VideoProject {
  const changed = withSceneSound(project, sound)
  if (sound === 'narrated') return changed
  // Also reset a video model that generates the footage from the recording, because it would turn
  // the narration on again. Do this even if the account can no longer use the model.
  const wasGeneratedFromRecording = isFootageGeneratedFromRecording(project, options)
  return mergeProductionSettings(
    withoutRecording(changed),
    wasGeneratedFromRecording ? { video_model: 'auto' } : {},
  )
}

/**
 * Returns the video project with another setting for the narration, such as a spoken script or
 * captions. `auto` lets the service decide.
 */
export function withNarration(
  project: VideoProject,
  narration: VideoProduction['narration'] | 'auto',
): VideoProject {
  if (narration === 'auto')
    return mergeProductionSettings(resetSettingToAutomatic(project, 'narration'), {
      native_audio: false,
    })
  const lip_sync = narration === 'voice' && project.production.lip_sync
  return mergeProductionSettings(project, { narration, native_audio: false, lip_sync }, [
    'narration',
  ])
}

/** Turns lip sync on or off for a video. Lip sync requires narration, so that is turned on, too. */
export const withLipSync = (project: VideoProject, lip_sync: boolean): VideoProject =>
  lip_sync
    ? mergeProductionSettings(project, { ...NARRATED, lip_sync }, ['narration'])
    : mergeProductionSettings(project, { lip_sync })
