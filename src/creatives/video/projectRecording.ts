import { getAudioDrivenModelId, isAudioDrivenVideo, type VideoOptions } from './options.ts'
import { applyUserChoice, mergeProductionSettings } from './editProject.ts'
import { defaultVideoProduction, MIN_VIDEO_SECONDS, type VideoProject } from './project.ts'

/** The settings of a video with narration. Lip sync is possible, but optional. */
export const NARRATED = { narration: 'voice', native_audio: false } as const

/**
 * How a video uses the recorded voice: as a voiceover, to generate the footage from it, or with lip
 * sync. The service calls the second one `audio_reference`.
 */
export type VoiceUsage = 'voiceover' | 'audio_reference' | 'lip_sync'

export const getVoiceUsage = (project: VideoProject, options: VideoOptions | null): VoiceUsage => {
  if (isAudioDrivenVideo(project, options)) return 'audio_reference'
  return project.production.lip_sync ? 'lip_sync' : 'voiceover'
}

/** Returns the video model to select for this use of the voice. */
function getVideoModelForVoice(
  project: VideoProject,
  usage: VoiceUsage,
  options: VideoOptions | null,
): string {
  const currentModel = project.production.video_model
  if (usage === 'audio_reference') return getAudioDrivenModelId(options) ?? currentModel
  // Replace a model that generates the footage from the recording.
  return isAudioDrivenVideo(project, options) ? 'auto' : currentModel
}

/** Sets how a video uses the recorded voice. */
export function setVoiceUsage(
  project: VideoProject,
  usage: VoiceUsage,
  options: VideoOptions | null,
): VideoProject {
  return applyUserChoice(project, {
    video_model: getVideoModelForVoice(project, usage, options),
    ...NARRATED,
    lip_sync: usage === 'lip_sync',
  })
}

/**
 * Adds an approved recording to a video brief. The video becomes as long as the recording requires.
 */
export const setApprovedRecording = (
  project: VideoProject,
  recording: { id: number | string; suggested_seconds: number },
): VideoProject => ({
  ...applyUserChoice(project, { ...NARRATED, speech_id: recording.id }),
  duration: Math.max(MIN_VIDEO_SECONDS, Math.ceil(recording.suggested_seconds)),
})

/**
 * Removes the approved recording from a video brief, because it no longer matches the script or the
 * voice.
 */
export const removeApprovedRecording = (project: VideoProject): VideoProject =>
  project.production.speech_id === null
    ? project
    : mergeProductionSettings(project, { speech_id: null })

/**
 * Adjusts the settings that depend on whether the video model generates the footage from the
 * recording. Runs after every change of the brief.
 *
 * Such models also use `output_size` for the footage, so selecting one starts with the size for
 * drafts. With other models, it is only the size of the download.
 */
export function adjustSettingsToVideoModel(
  project: VideoProject,
  previousProject: VideoProject,
  options: VideoOptions | null,
): VideoProject {
  const isFromRecording = isAudioDrivenVideo(project, options)
  const wasFromRecording = isAudioDrivenVideo(previousProject, options)
  if (isFromRecording) {
    const narrated = mergeProductionSettings(project, { ...NARRATED, lip_sync: false })
    const hasModelChanged =
      project.production.video_model !== previousProject.production.video_model
    return hasModelChanged ? mergeProductionSettings(narrated, { output_size: 'web' }) : narrated
  }
  if (wasFromRecording)
    return mergeProductionSettings(project, { output_size: defaultVideoProduction().output_size })
  return project
}
