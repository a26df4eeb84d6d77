import { getAudioDrivenModelId, isAudioDrivenVideo, type VideoOptions } from './options.ts'
import { applyUserChoice, mergeProductionSettings } from './editProject.ts'
import { defaultVideoProduction, MIN_VIDEO_SECONDS, type VideoProject } from './project.ts'
import { NARRATION_SETTINGS } from './projectSound.ts'

/**
 * How a video uses the recorded voice: as a voiceover, to generate the footage from it, or with lip
 * sync. The service calls the second one `audio_reference`.
 */
export type VoiceUsage = 'voiceover' | 'audio_reference' | 'lip_sync'

export const getVoiceUsage = (project: VideoProject, options: VideoOptions | null): VoiceUsage => {
  if (isAudioDrivenVideo(project, options)) return 'audio_reference'
  return project.production.lip_sync ? 'lip_sync' : 'voiceover'
}

/** Sets how a video uses the recorded voice. */
export function setVoiceUsage(
  project: VideoProject,
  usage: VoiceUsage,
  options: VideoOptions | null,
): VideoProject {
  return applyUserChoice(project, {
    video_model: getVideoModelForVoice(project, usage, options),
    ...NARRATION_SETTINGS,
    lip_sync: usage === 'lip_sync',
  })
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

/**
 * Adds an approved recording to a video brief. The video becomes as long as the recording requires.
 */
export const setApprovedRecording = (
  project: VideoProject,
  recording: { id: number | string; suggested_seconds: number },
): VideoProject => ({
  ...applyUserChoice(project, { ...NARRATION_SETTINGS, speech_id: recording.id }),
  duration: Math.max(MIN_VIDEO_SECONDS, Math.ceil(recording.suggested_seconds)),
})

/**
 * Adjusts the settings that depend on whether the video model generates the footage from the
 * recording. Runs after every change of the brief.
 */
export function adjustSettingsToVideoModel(
  project: VideoProject,
  previousProject: VideoProject,
  options: VideoOptions | null,
): VideoProject {
  if (isAudioDrivenVideo(project, options)) {
    const narrated = mergeProductionSettings(project, { ...NARRATION_SETTINGS, lip_sync: false })
    // These models generate the footage in the selected size. Start with the smaller one, which is
    // meant for drafts.
    const isNewModel = project.production.video_model !== previousProject.production.video_model
    return isNewModel ? mergeProductionSettings(narrated, { output_size: 'web' }) : narrated
  }
  // With all other models, the size only applies to the download. Don't keep the size for drafts.
  if (isAudioDrivenVideo(previousProject, options))
    return mergeProductionSettings(project, { output_size: defaultVideoProduction().output_size })
  return project
}
