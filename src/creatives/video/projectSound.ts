import { isAudioDrivenVideo, type VideoOptions } from './options.ts'
import {
  applyUserChoice,
  mergeProductionSettings,
  removeApprovedRecording,
  resetSettingToAutomatic,
} from './editProject.ts'
import { isChosenByUser, type VideoProduction, type VideoProject } from './project.ts'

/** The settings of a video with narration. Lip sync is possible, but optional. */
export const NARRATION_SETTINGS = { narration: 'voice', native_audio: false } as const

/**
 * The settings in the brief for each sound that the scenes of a video can have. `original` is sound
 * that the video model generates with the footage. Lip sync requires a narration.
 */
const SOUND_SETTINGS = {
  narrated: NARRATION_SETTINGS,
  original: { narration: 'captions', native_audio: true, lip_sync: false },
  silent: { narration: 'captions', native_audio: false, lip_sync: false },
} as const

export type SceneSound = keyof typeof SOUND_SETTINGS

export const setSceneSound = (project: VideoProject, sound: SceneSound): VideoProject =>
  applyUserChoice(project, SOUND_SETTINGS[sound])

/** Returns the sound of a video in the "Simple video" workflow. */
export const getSceneSoundOfSimpleVideo = ({ production }: VideoProject): SceneSound => {
  if (production.native_audio) return 'original'
  return production.narration === 'voice' ? 'narrated' : 'silent'
}

/**
 * Like `setSceneSound`, for the "Simple video" workflow. If there is no narration, this also
 * removes the recording.
 */
export function setSceneSoundOfSimpleVideo(
  project: VideoProject,
  sound: SceneSound,
  options: VideoOptions | null,
): VideoProject {
  const changed = setSceneSound(project, sound)
  if (sound === 'narrated') return changed
  const withoutRecording = removeApprovedRecording(changed)
  // Also reset a video model that generates the footage from the recording, because it would turn
  // the narration on again. Do this even if the account can no longer use the model.
  return isAudioDrivenVideo(withoutRecording, options)
    ? mergeProductionSettings(withoutRecording, { video_model: 'auto' })
    : withoutRecording
}

/**
 * Returns the sound that the full editor shows as selected. There, the default is a narration: a
 * video only counts as silent if the user has chosen captions, and not the service.
 */
export const getSceneSoundInFullEditor = (project: VideoProject): SceneSound => {
  const { native_audio, narration } = project.production
  if (native_audio) return 'original'
  return narration === 'captions' && isChosenByUser(project, 'narration') ? 'silent' : 'narrated'
}

/**
 * Sets whether the script is spoken or displayed as captions. `auto` lets the service decide. All
 * choices turn the original sound off.
 */
export function setNarration(
  project: VideoProject,
  narration: VideoProduction['narration'] | 'auto',
): VideoProject {
  if (narration === 'auto') {
    // Lip sync can stay on, because the default is a spoken narration.
    const automatic = resetSettingToAutomatic(project, 'narration')
    return mergeProductionSettings(automatic, { native_audio: false })
  }
  return setSceneSound(project, narration === 'voice' ? 'narrated' : 'silent')
}

/** Turns lip sync on or off for a video. Lip sync requires narration, so that is turned on, too. */
export const setLipSync = (project: VideoProject, lip_sync: boolean): VideoProject =>
  applyUserChoice(project, lip_sync ? { ...NARRATION_SETTINGS, lip_sync } : { lip_sync })
