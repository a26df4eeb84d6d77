import {
  getAudioReferenceVideoModelId,
  isFootageGeneratedFromRecording,
  type VideoOptions,
} from './options.ts'
import {
  defaultVideoProduction,
  mergeProductionSettings,
  MIN_VIDEO_SECONDS,
  resetSettingToAutomatic,
  type VideoProduction,
  type VideoProject,
} from './project.ts'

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

const NARRATED = { narration: 'voice', native_audio: false } as const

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

/** Sets which sound the scenes of a video have. Lip sync is turned off if there is no narration. */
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
export function withSoundOfSimpleVideo(
  project: VideoProject,
  sound: SceneSound,
  options: VideoOptions | null,
): VideoProject {
  const changed = withSceneSound(project, sound)
  if (sound === 'narrated') return changed
  // Also reset a video model that generates the footage from recorded speech, because it would turn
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

/**
 * How a video uses the recorded voice: as a voiceover, to generate the footage from it, or with lip
 * sync.
 */
export type VoiceUsage = 'voiceover' | 'audio_reference' | 'lip_sync'

export const getVoiceUsage = (project: VideoProject, options: VideoOptions | null): VoiceUsage => {
  if (isFootageGeneratedFromRecording(project, options)) return 'audio_reference'
  return project.production.lip_sync ? 'lip_sync' : 'voiceover'
}

/** Returns the video model to select for this use of the voice, or undefined if none is available. */
function getVideoModelForVoice(
  project: VideoProject,
  usage: VoiceUsage,
  options: VideoOptions | null,
): string | undefined {
  if (usage === 'audio_reference') return getAudioReferenceVideoModelId(options)
  // The current model generates the footage from the recording, which isn't wanted anymore.
  if (isFootageGeneratedFromRecording(project, options)) return 'auto'
  return project.production.video_model
}

/** Sets how a video uses the recorded voice. */
export function withVoiceUsage(
  project: VideoProject,
  usage: VoiceUsage,
  options: VideoOptions | null,
): VideoProject {
  const video_model = getVideoModelForVoice(project, usage, options)
  return mergeProductionSettings(
    project,
    {
      ...NARRATED,
      lip_sync: usage === 'lip_sync',
      ...(video_model !== undefined && { video_model }),
    },
    ['video_model', 'narration'],
  )
}

/**
 * Adds an approved recording to a video brief. The video becomes as long as the recording requires.
 */
export const withApprovedRecording = (
  project: VideoProject,
  recording: { id: number | string; suggested_seconds: number },
): VideoProject => ({
  ...mergeProductionSettings(project, { ...NARRATED, speech_id: recording.id }, ['narration']),
  duration: Math.max(MIN_VIDEO_SECONDS, Math.ceil(recording.suggested_seconds)),
})

/**
 * Removes the approved recording from a video brief, because it no longer matches the script or the
 * voice.
 */
export const withoutRecording = (project: VideoProject): VideoProject =>
  project.production.speech_id === null
    ? project
    : mergeProductionSettings(project, { speech_id: null })

/**
 * Adjusts the settings that depend on the video model when the user selects or deselects a model
 * that generates footage from recorded speech. Runs after every change of the brief.
 */
export function adjustSettingsToVideoModel(
  project: VideoProject,
  previousProject: VideoProject,
  options: VideoOptions | null,
): VideoProject {
  const hasNewModel = project.production.video_model !== previousProject.production.video_model
  if (isFootageGeneratedFromRecording(project, options))
    return mergeProductionSettings(project, {
      ...NARRATED,
      lip_sync: false,
      ...(hasNewModel && { output_size: 'web' }),
    })
  // If the user has just deselected such a model, reset the smaller video size that was set for it.
  return hasNewModel && isFootageGeneratedFromRecording(previousProject, options)
    ? mergeProductionSettings(project, { output_size: defaultVideoProduction().output_size })
    : project
}
