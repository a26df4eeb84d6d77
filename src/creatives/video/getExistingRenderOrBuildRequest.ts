import type { ShotEdit, TimelineEdit } from './edits.ts'
import type { VideoOptions } from './options.ts'
import { getRenderPlan } from './renders.ts'
import {
  canReuseFootage,
  hasRenderEnded,
  hasFailedLipSync,
  isRenderPending,
} from './renderStatus.ts'
import type { VideoRender } from './renderRecords.ts'

/**
 * Options for requesting a video. Without options, a new version of the whole video is requested.
 */
export interface RenderOptions {
  /** An existing version of the video, finished or not, whose footage the new request reuses. */
  resume?: VideoRender | undefined
  /** Whether to generate everything again, instead of reusing footage of earlier versions. */
  fresh?: boolean | undefined
  /** The numbers of the shots to generate again. */
  replace?: readonly number[] | undefined
  shotEdit?: ShotEdit | undefined
  /**
   * The number of the shot, if only one is requested so that the user can review it before it
   * becomes part of the movie.
   */
  shotToReview?: number | undefined
  timelineEdit?: TimelineEdit | undefined
  /** Whether to request the 8-second test video. */
  sample?: boolean | undefined
  /** If set, only the lip sync is repeated, in this quality. */
  lipSync?: 'basic' | 'advanced' | undefined
}

/**
 * What happens when the user requests a video. Either an existing version is shown and nothing is
 * requested, or a request is sent to `videos/preview`.
 */
export type PlannedRequest = { existingRender: VideoRender; notice: string } | RenderRequest

export interface RenderRequest {
  body: PreviewBody
  /** A message about what is requested instead of what the user has chosen. */
  notice: string | null
  /** The number of the shot, if only one is requested. */
  shotToReview: number | undefined
}

interface PreviewBody {
  workspace_id: number
  expected_revision: number
  sample_seconds: 8 | null
  /** Makes the service only create a plan. Nothing is generated until the user confirms it. */
  generate_now: false
  clip_review_only?: true
  resume_render_id?: number
  replace_shots?: readonly number[]
  timeline_edit?: Omit<TimelineEdit, 'renderId'>
  lip_sync_redo?: 'basic' | 'advanced'
  shot_edit?: Partial<ShotEdit>
}

/**
 * Decides whether to send a request for a video, and which existing footage it reuses. This
 * determines how much the user pays. `renders` are the versions of the video, newest first.
 */
export function getExistingRenderOrBuildRequest(
  requestedOptions: RenderOptions,
  brief: { id: number; revision: number },
  renders: readonly VideoRender[],
  serviceFeatures: VideoOptions,
): PlannedRequest {
  const pendingRender = renders.find(isRenderPending)
  if (pendingRender) return { existingRender: pendingRender, notice: STILL_RUNNING }

  const currentRenders = renders.filter(({ revision }) => revision === brief.revision)
  const waitingPlan = currentRenders.find(({ status }) => status === 'awaiting_confirmation')
  if (
    waitingPlan &&
    !hasUserChosenFootage(requestedOptions) &&
    isSameKind(waitingPlan, requestedOptions)
  )
    return { existingRender: waitingPlan, notice: PLANNED_ALREADY }

  const [newestRender] = currentRenders
  const newestEndedRender = newestRender && hasRenderEnded(newestRender) ? newestRender : undefined
  if (newestEndedRender?.production?.failure?.effect_uncertain)
    return { existingRender: newestEndedRender, notice: UNCERTAIN }

  const { options, notice } = decideWhichFootageToReuse(requestedOptions, newestEndedRender)
  return {
    body: buildPreviewRequestBody(options, brief, serviceFeatures),
    notice,
    shotToReview: options.shotToReview,
  }
}

const hasUserChosenFootage = ({ resume, fresh }: RenderOptions): boolean => Boolean(resume || fresh)

/** Returns whether a version is a test video or a full video, like the requested one. */
const isSameKind = (render: VideoRender, { sample = false }: RenderOptions): boolean =>
  (getRenderPlan(render)?.sample ?? false) === sample

/**
 * Returns the options for the request, which can differ from what the user has requested. The
 * notice then explains why.
 */
function decideWhichFootageToReuse(
  requestedOptions: RenderOptions,
  newestEndedRender: VideoRender | undefined,
): { options: RenderOptions; notice: string | null } {
  const { resume, sample, lipSync, shotEdit, timelineEdit } = requestedOptions
  const reusedRender = resume ?? newestEndedRender
  const needsFreshFootage =
    reusedRender && hasRenderEnded(reusedRender) && !canReuseFootage(reusedRender)
  // A repeated lip sync always keeps the existing footage.
  if (needsFreshFootage && !lipSync)
    return {
      options: { sample, fresh: true },
      notice: shotEdit || timelineEdit ? `${FRESH} ${UNCHANGED}` : FRESH,
    }

  if (
    newestEndedRender &&
    !hasUserChosenFootage(requestedOptions) &&
    isSameKind(newestEndedRender, requestedOptions) &&
    canRenderBeResumed(newestEndedRender)
  )
    return { options: { ...requestedOptions, resume: newestEndedRender }, notice: null }

  return { options: requestedOptions, notice: null }
}

/**
 * Returns whether a version of the video has failed or is incomplete, but its footage exists. Only
 * the remaining steps then have to be repeated.
 */
const canRenderBeResumed = (render: VideoRender): boolean =>
  (render.production?.clip_files.length ?? 0) > 0 &&
  (render.status === 'partial' || (render.status === 'failed' && hasFailedLipSync(render)))

function buildPreviewRequestBody(
  options: RenderOptions,
  brief: { id: number; revision: number },
  serviceFeatures: VideoOptions,
): PreviewBody {
  const { resume, replace = [], shotEdit, shotToReview, timelineEdit, sample, lipSync } = options
  const canReviewClip = serviceFeatures.clip_review_version
  return {
    workspace_id: brief.id,
    expected_revision: brief.revision,
    sample_seconds: sample ? 8 : null,
    generate_now: false,
    ...(shotToReview !== undefined && canReviewClip && { clip_review_only: true }),
    ...(resume && {
      resume_render_id: resume.id,
      replace_shots: replace,
      ...(timelineEdit && { timeline_edit: toTimelineEditPayload(timelineEdit) }),
      ...(lipSync && { lip_sync_redo: lipSync }),
      ...(shotEdit && { shot_edit: toShotEditPayload(shotEdit, serviceFeatures) }),
    }),
  }
}

const toTimelineEditPayload = ({ renderId: _, ...edit }: TimelineEdit) => edit

function toShotEditPayload(
  { renderId: _, seconds, ...edit }: ShotEdit,
  serviceFeatures: VideoOptions,
) {
  return serviceFeatures.shot_duration_edit_version ? { ...edit, seconds } : edit
}

const STILL_RUNNING =
  'This video may still be running or needs its provider result checked. No second render was submitted.'
const PLANNED_ALREADY =
  'Review this plan, then choose “Confirm & generate.” Nothing new has started.'
const UNCERTAIN =
  'The provider outcome is uncertain. The studio stopped to avoid generating anything twice.'
const FRESH =
  'Preparing a fresh version. The earlier shots that restarted on the isolated character image will not be reused.'
const UNCHANGED = 'Your edit isn’t included. It stays with the earlier version.'
