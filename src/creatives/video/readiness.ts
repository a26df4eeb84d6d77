import { isAudioDrivenVideo, getSelectedVideoModel, type VideoOptions } from './options.ts'
import { isValidVideoLength, type VideoProject } from './project.ts'

interface ReadinessInputs {
  project: VideoProject
  /**
   * The video features and limits that are available to the account. Null until they have loaded.
   */
  options: VideoOptions | null
  /** The ID of the open conversation. */
  threadId: number | null
}

/** Returns why the video service can't take requests, or an empty string if it can. */
export function getVideoServiceUnavailableReason({
  options,
  threadId,
}: Omit<ReadinessInputs, 'project'>): string {
  if (!options) return 'Loading video options…'
  if (!threadId && !options.panel_conversation_version)
    return 'Update the video service to enable panel-only creation.'
  return ''
}

/**
 * Maximum length of a video, in seconds, if the service doesn't report one. Editors have a lower
 * limit: `getMaxVideoSeconds`.
 */
const MAX_SECONDS = 900

const getMaxSecondsToGenerate = (options: VideoOptions | null) =>
  options?.max_seconds ?? MAX_SECONDS

const hasVideoIdea = ({ brief, script, source_file_id, scenes }: VideoProject): boolean =>
  Boolean(brief.trim() || script.trim() || source_file_id || scenes.length > 0)

/**
 * Returns whether the main picture is meant to show a subject that appears in every shot, but the
 * selected video model doesn't support this.
 */
const hasUnsupportedSubjectImage = (project: VideoProject, options: VideoOptions | null): boolean =>
  project.source_file_id !== null &&
  project.production.source_role === 'subject' &&
  getSelectedVideoModel(project, options)?.reference_images === false

/** Returns whether the video's script has to be recorded before the footage can be generated. */
export const isRequiredRecordingMissing = (
  project: VideoProject,
  options: VideoOptions | null,
): boolean =>
  project.production.speech_id === null &&
  (project.production.lip_sync || isAudioDrivenVideo(project, options))

/** Returns why no video can be generated yet, or an empty string if one can. */
export function generateBlockReason({
  busy,
  ...facts
}: ReadinessInputs & { busy: boolean }): string {
  if (busy) return 'Finishing the current action…'
  const reason = getVideoServiceUnavailableReason(facts)
  const { project, options } = facts
  if (reason || !options) return reason
  const match = REASONS.find(({ applies }) => applies(project, options))
  return match ? match.getReason(getMaxSecondsToGenerate(options)) : ''
}

interface Reason {
  applies: (project: VideoProject, options: VideoOptions) => boolean
  getReason: (maxSeconds: number) => string
}

/**
 * Reasons why no video can be generated yet, each with its condition. Only the first one that
 * applies is shown.
 */
const REASONS: readonly Reason[] = [
  {
    applies: (_, options) => !options.generate_authorization_version,
    getReason: () => 'Video creation needs the matching service update.',
  },
  {
    applies: (_, options) => !options.available,
    getReason: () => 'Video generation is unavailable for this account.',
  },
  {
    applies: hasUnsupportedSubjectImage,
    getReason: () =>
      'Your selected generator does not support subject references. Choose Animate this picture under Your idea, or select a compatible generator in Size & length.',
  },
  {
    applies: (project, options) => getSelectedVideoModel(project, options)?.available === false,
    getReason: () => 'The selected video model is unavailable. Choose another in Size & length.',
  },
  {
    applies: (project, options) =>
      isAudioDrivenVideo(project, options) && project.source_file_id === null,
    getReason: () =>
      'Choose a main picture under Your idea or References for audio-driven animation.',
  },
  {
    applies: isRequiredRecordingMissing,
    getReason: () =>
      'Open Sound, choose a script or recording, then preview and approve the audio before generating.',
  },
  {
    applies: (project) => !hasVideoIdea(project),
    getReason: () => 'Add your idea, script or a picture first.',
  },
  {
    applies: (project, options) =>
      !isValidVideoLength(project.duration, getMaxSecondsToGenerate(options)),
    getReason: (maxSeconds) => `Choose a whole-number length from 4 to ${maxSeconds} seconds.`,
  },
]

export interface ReadinessStep {
  key: 'idea' | 'picture' | 'audio' | 'length' | 'generator' | 'service'
  label: string
  done: boolean
  /** Instructions for completing the step. */
  detail: string
}

/**
 * Returns the checklist of what a video needs before it can be generated. The steps have the same
 * conditions as `generateBlockReason`, so change them together.
 */
export function videoReadinessSteps({
  project,
  options,
  threadId,
}: ReadinessInputs): ReadinessStep[] {
  const { production, source_file_id, duration } = project
  const isSimple = production.workflow === 'simple'
  const isDriven = isAudioDrivenVideo(project, options)
  const hasWrongPicture = hasUnsupportedSubjectImage(project, options)
  const maxSeconds = getMaxSecondsToGenerate(options)
  const service = getVideoServiceUnavailableReason({ options, threadId })
  const steps: (ReadinessStep | false)[] = [
    {
      key: 'idea',
      label: 'Add your video idea',
      done: hasVideoIdea(project),
      detail: isSimple
        ? 'Open Your idea and describe what you want to see.'
        : 'Add Creative direction, a script, a picture or a scene.',
    },
    isDriven && {
      key: 'picture',
      label: 'Choose your animation image',
      done: source_file_id !== null,
      detail: isSimple
        ? 'Under Your idea, choose Picture to use; or select a still preview with Use this image for animation.'
        : 'Select your main image under References, or use the generated still preview.',
    },
    (isDriven || production.lip_sync) && {
      key: 'audio',
      label: 'Listen to and approve your audio',
      done: production.speech_id !== null,
      detail:
        'Open Sound → create an audio preview or load a recording → listen → confirm listening → Approve audio & save video brief.',
    },
    {
      key: 'length',
      label: 'Set a supported video length',
      done: isValidVideoLength(duration, maxSeconds),
      detail: `Choose a whole-number length from 4 to ${maxSeconds} seconds. Approving audio sets its suggested length.`,
    },
    {
      key: 'generator',
      label: 'Use an available, compatible generator',
      done:
        options?.available === true &&
        getSelectedVideoModel(project, options)?.available !== false &&
        !hasWrongPicture,
      detail: hasWrongPicture
        ? 'Choose Animate this picture for the picture role, or a generator that supports subject references.'
        : 'Choose an available generator in the video settings.',
    },
    (service !== '' || !options?.generate_authorization_version) && {
      key: 'service',
      label: 'Load the video service',
      done: false,
      detail: service || 'The video service needs its matching update.',
    },
  ]
  return steps.filter((step) => step !== false)
}
