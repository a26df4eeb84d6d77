import {
  getAudioReferenceVideoModelId,
  isFootageGeneratedFromRecording,
  type VideoOptions,
} from './options.ts'
import {
  defaultVideoProduction,
  mergeProductionSettings,
  MIN_VIDEO_SECONDS,
  type VideoProject,
} from './project.ts'

/** The settings of a video with narration. `SceneSound` lists all combinations. */
export const NARRATED = { narration: 'voice', native_audio: false } as const

/**
 * How a video uses the recorded voice: as a voiceover, to generate the footage from it, or with lip
 * sync. The service calls the second one `audio_reference`.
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
 * that generates the footage from the recording. Runs after every change of the brief.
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
      // These models generate the footage in this size, so start with the smaller one.
      ...(hasNewModel && { output_size: 'web' }),
    })
  // If the user has just deselected such a model, reset the smaller video size that was set for it.
  return hasNewModel && isFootageGeneratedFromRecording(previousProject, options)
    ? mergeProductionSettings(project, { output_size: defaultVideoProduction().output_size })
    : project
}
