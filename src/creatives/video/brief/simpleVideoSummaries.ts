import { truncateWithEllipsis } from '../../../lib/text.ts'
import type { VideoProject } from '../project.ts'
import { getSceneSoundOfSimpleVideo, type SceneSound } from '../projectSound.ts'
import { getOrientationName, getResolutionName } from './fields.tsx'

// The summaries are shown next to the titles of a simple video's steps, even in collapsed steps.

export const getIdeaStepSummary = ({ brief }: VideoProject) =>
  brief.trim() ? truncateWithEllipsis(brief, 85) : 'Describe what you want to see'

const SOUND_LABELS: Record<SceneSound, string> = {
  silent: 'No sound',
  narrated: 'Script or recording',
  original: 'Scene sound',
}

/** Returns which kind of sound the user has selected, even if a recording is approved. */
export const getSelectedSoundLabel = (project: VideoProject) =>
  SOUND_LABELS[getSceneSoundOfSimpleVideo(project)] +
  (project.production.lip_sync ? ' · lip sync' : '')

export const getSoundStepSummary = (project: VideoProject) =>
  project.production.speech_id === null ? getSelectedSoundLabel(project) : 'Approved recording'

export const getSizeStepSummary = ({ duration, aspect_ratio, production }: VideoProject) =>
  `${duration}s · ${getOrientationName(aspect_ratio)} · ${getResolutionName(production)}`
