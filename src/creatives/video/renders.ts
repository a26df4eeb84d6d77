import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import type { PlanShot, RenderClip, RenderPlan, VideoRender } from './renderRecords.ts'

/**
 * Returns the newly loaded versions of a video. Unchanged versions remain the same objects, so that
 * only changed ones re-render.
 */
export function reuseUnchangedRenders(
  previous: readonly VideoRender[],
  newer: readonly VideoRender[],
): readonly VideoRender[] {
  const result = newer.map((render) => {
    const previousRender = previous.find(({ id }) => id === render.id)
    return previousRender && sameJsonContent(previousRender, render) ? previousRender : render
  })
  const isUnchanged =
    result.length === previous.length && result.every((render, index) => render === previous[index])
  return isUnchanged ? previous : result
}

const RENDER_STATUS_LABELS: Readonly<Record<string, string>> = {
  awaiting_confirmation: 'Ready to render',
  queued: 'Queued',
  rendering: 'Rendering',
  attention: 'Needs attention',
  completed: 'Ready for review',
  clip_ready: 'Clip ready for review',
  clip_needs_review: 'Edited clip needs your review',
  partial: 'Partial video',
  failed: 'Did not complete',
  cancelled: 'Cancelled',
  expired: 'Preview expired',
  unavailable: 'File unavailable',
}

export const statusLabel = ({ status }: Pick<VideoRender, 'status'>): string =>
  Object.hasOwn(RENDER_STATUS_LABELS, status)
    ? (RENDER_STATUS_LABELS[status] ?? '')
    : 'Checking status'

const ENDED_STATUSES = ['failed', 'partial', 'completed', 'cancelled', 'expired', 'unavailable']
/** With "attention", the service still has to check whether the AI provider has a result. */
const RUNNING_STATUSES = ['queued', 'rendering', 'attention']

export const hasRenderEnded = ({ status }: VideoRender): boolean => ENDED_STATUSES.includes(status)

/**
 * Returns whether the user has to wait before requesting another version of the video: either it is
 * still being generated, or the outcome of a request to the AI provider is unknown
 * (`credits_pending`).
 */
export const isRenderPending = ({ status, production }: VideoRender): boolean =>
  RUNNING_STATUSES.includes(status) || (production?.credits_pending ?? 0) !== 0

export const isAwaitingClipReview = ({ status }: VideoRender): boolean =>
  status === 'clip_ready' || status === 'clip_needs_review'

/**
 * Returns whether this version of the video was canceled or has expired without any footage. Only
 * its message is left.
 */
export const hasRenderEndedWithoutFootage = ({
  status,
  file_id,
  production,
}: VideoRender): boolean =>
  (status === 'cancelled' || status === 'expired') &&
  file_id === null &&
  !production?.clip_files.length

export const getRenderPlan = ({ preview }: VideoRender): RenderPlan | null =>
  preview.production_plan

export function renderModeLabel(render: VideoRender): string {
  const plan = getRenderPlan(render)
  if (plan?.audio_reference) return 'Audio-reference animation'
  if (!plan?.settings.lip_sync) return ''
  return plan.settings.lip_sync_tier === 'advanced' ? 'Advanced lip sync' : 'Basic lip sync'
}

/** Part of the warning with which the service reports this. */
const CHARACTER_IMAGE_WARNING = 'used the supplied character image as this shot’s first frame'

/**
 * Returns whether the service used the picture of the video's character as the first frame of some
 * shots. The footage of such a version isn't reused.
 */
export const usedCharacterImageFallback = ({ production }: VideoRender): boolean =>
  production?.warnings.some((warning) => warning.includes(CHARACTER_IMAGE_WARNING)) ?? false

/** Returns whether only the lip sync of a video has failed. Its footage exists. */
export const hasFailedLipSync = ({ production }: VideoRender): boolean =>
  production?.failure?.provider_status.startsWith('lip_sync_') ?? false

/**
 * Returns the saved clip of a shot, before it was edited into the movie. While a version is being
 * generated, finished clips are already included.
 */
export const getShotClip = (
  { production, progress }: VideoRender,
  shot: number | null | undefined,
): RenderClip | undefined =>
  [...(production?.clip_files ?? []), ...(progress?.clip_files ?? [])].find(
    (clip) => clip.shot === shot,
  )

/** Returns the shot of a movie with this number, or the first shot if there is none. */
export function getPlannedShotOrFirst(
  render: VideoRender,
  index: number | null,
): PlanShot | undefined {
  const shots = getRenderPlan(render)?.shots ?? []
  return shots.find((shot) => shot.index === index) ?? shots[0]
}

/** Returns a time in the movie at which the shot is visible. */
export const getPreviewTimeOfShot = ({
  start,
  seconds,
}: Pick<PlanShot, 'start' | 'seconds'>): number => start + Math.min(0.5, seconds / 2)

/** Formats a number of seconds without its unit, for example "4" or "4.25". */
export const formatSecondsWithoutUnit = (seconds: number): string =>
  String(Math.round(seconds * 100) / 100)

/** Formats the time range of a shot, for example "4–8s". */
export const formatShotTimeRange = (shot: Pick<PlanShot, 'start' | 'seconds'>): string =>
  `${formatSecondsWithoutUnit(shot.start)}–${formatSecondsWithoutUnit(shot.start + shot.seconds)}s`

/**
 * Returns the ID of the movie that a new version is based on, if only a part of the movie was
 * changed.
 */
const getSourceMovieId = (render: VideoRender): number | undefined => {
  const plan = getRenderPlan(render)
  return plan?.clip_review?.source_render_id ?? plan?.timeline_source?.render_id
}

/**
 * Returns the finished movie whose storyboard is shown next to the selected version of the video.
 */
export function findCompletedMovieForStoryboard(
  selectedRender: VideoRender | null,
  renders: readonly VideoRender[],
): VideoRender | null {
  if (selectedRender?.status === 'completed') return selectedRender
  const source = selectedRender && getSourceMovieId(selectedRender)
  const found = source
    ? renders.find((render) => render.id === source)
    : renders.find(({ status }) => status === 'completed')
  return found?.status === 'completed' ? found : null
}
