import type { VideoRender } from './renderRecords.ts'

const RENDER_STATUS_LABELS = new Map([
  ['awaiting_confirmation', 'Ready to render'],
  ['queued', 'Queued'],
  ['rendering', 'Rendering'],
  ['attention', 'Needs attention'],
  ['completed', 'Ready for review'],
  ['clip_ready', 'Clip ready for review'],
  ['clip_needs_review', 'Edited clip needs your review'],
  ['partial', 'Partial video'],
  ['failed', 'Did not complete'],
  ['cancelled', 'Cancelled'],
  ['expired', 'Preview expired'],
  ['unavailable', 'File unavailable'],
])

export const statusLabel = ({ status }: Pick<VideoRender, 'status'>): string =>
  RENDER_STATUS_LABELS.get(status) ?? 'Checking status'

const ENDED_STATUSES = ['failed', 'partial', 'completed', 'cancelled', 'expired', 'unavailable']

export const hasRenderEnded = ({ status }: VideoRender): boolean => ENDED_STATUSES.includes(status)

// With the status `attention`, generation has stopped, but the AI provider may still have a result.
// Until the service has checked this, such a version counts both as running and as stopped.
const RUNNING_STATUSES = ['queued', 'rendering', 'attention']

export const isRenderRunning = ({ status }: VideoRender): boolean =>
  RUNNING_STATUSES.includes(status)

const STOPPED_UNFINISHED_STATUSES = ['partial', 'attention', 'failed']

/** Returns whether generation has stopped before the movie was finished. */
export const hasRenderStoppedUnfinished = ({ status }: VideoRender): boolean =>
  STOPPED_UNFINISHED_STATUSES.includes(status)

/**
 * Returns whether the user has to wait before requesting another version of the video: either it is
 * still being generated, or the outcome of a request to the AI provider is unknown
 * (`credits_pending`).
 */
export const isRenderPending = (render: VideoRender): boolean =>
  isRenderRunning(render) || (render.production?.credits_pending ?? 0) !== 0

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

/**
 * Returns whether other versions of the video can reuse this version's footage. That isn't possible
 * if the service used the picture of the video's character as the first frame of some shots.
 */
export const canReuseFootage = (render: VideoRender): boolean => !usedCharacterImageFallback(render)

const usedCharacterImageFallback = ({ production }: VideoRender): boolean =>
  production?.warnings.some((warning) => warning.includes(CHARACTER_IMAGE_WARNING)) ?? false

/** Part of the service's warning that it used the character's picture as a first frame. */
const CHARACTER_IMAGE_WARNING = 'used the supplied character image as this shot’s first frame'

/** Returns whether only the lip sync of a video has failed. Its footage exists. */
export const hasFailedLipSync = ({ production }: VideoRender): boolean =>
  production?.failure?.provider_status.startsWith('lip_sync_') ?? false
