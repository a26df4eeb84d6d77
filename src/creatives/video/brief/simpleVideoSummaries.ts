import { truncateWithEllipsis } from '../../../lib/text.ts'
import type { VideoProject } from '../project.ts'
import { getSceneSoundOfSimpleVideo, type SceneSound } from '../projectSound.ts'
import { getOrientationName, getResolutionName } from './fields.tsx'

/** Texts that summarize what the user has chosen in the steps of a simple video. */

export const getVideoIdeaPreview = ({ brief }: VideoProject) =>
  brief.trim() ? truncateWithEllipsis(brief, 85) : 'Describe what you want to see'

const SOUND_LABELS: Record<SceneSound, string> = {
  silent: 'No sound',
  narrated: 'Script or recording',
  original: 'Scene sound',
}

export const describeVideoSound = (project: VideoProject) =>
  SOUND_LABELS[getSceneSoundOfSimpleVideo(project)] +
  (project.production.lip_sync ? ' · lip sync' : '')

export const describeSoundOrRecording = (project: VideoProject) =>
  project.production.speech_id === null ? describeVideoSound(project) : 'Approved recording'

export const describeVideoFormat = ({ duration, aspect_ratio, production }: VideoProject) =>
  `${duration}s · ${getOrientationName(aspect_ratio)} · ${getResolutionName(production)}`
