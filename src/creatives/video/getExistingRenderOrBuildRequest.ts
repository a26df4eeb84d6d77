import type { ShotEdit, TimelineEdit } from './edits.ts'
import type { VideoOptions } from './options.ts'
import { getRenderPlan } from './renders.ts'
import {
  hasRenderEnded,
  hasFailedLipSync,
  isRenderPending,
  usedCharacterImageFallback,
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
   * Set if only one shot is requested, so that the user can review it before it becomes part of the
   * movie. Contains the number of the shot.
   */
  clipShot?: number | undefined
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
export type PlannedRequest = { show: VideoRender; notice: string } | RenderRequest

export interface RenderRequest {
  body: PreviewBody
  /** A message about what is requested instead of what the user has chosen. */
  notice: string | null
  /** The number of the shot, if only one is requested. */
  clipShot: number | undefined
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
  timeline_edit?: Omit<TimelineEdit, 'render'>
  lip_sync_redo?: 'basic' | 'advanced'
  shot_edit?: Partial<ShotEdit>
}

/**
 * Decides whether to send a request for a video, and which existing footage it reuses. This
 * determines how much the user pays. `renders` are the versions of the video, newest first.
 */
export function getExistingRenderOrBuildRequest(
  requestOptions: RenderOptions,
  brief: { id: number; revision: number },
  renders: readonly VideoRender[],
  options: VideoOptions,
): PlannedRequest {
  const running = renders.find(isRenderPending)
  if (running) return { show: running, notice: STILL_RUNNING }

  const buildRequest = (finalOptions: RenderOptions, notice: string | null): RenderRequest => ({
    body: buildVideoPreviewRequestBody(finalOptions, brief, options),
    notice,
    clipShot: finalOptions.clipShot,
  })
  /** Returns whether a version is a test video or a full video, like the requested one. */
  const isSameKind = (render: VideoRender) =>
    (getRenderPlan(render)?.sample ?? false) === (requestOptions.sample ?? false)
  const hasUserChosenFootage = Boolean(requestOptions.resume || requestOptions.fresh)

  const currentRenders = renders.filter(({ revision }) => revision === brief.revision)
  const waitingPlan = currentRenders.find(({ status }) => status === 'awaiting_confirmation')
  if (!hasUserChosenFootage && waitingPlan && isSameKind(waitingPlan))
    return { show: waitingPlan, notice: PLANNED_ALREADY }

  const [newestRender] = currentRenders
  const newestEnded = newestRender && hasRenderEnded(newestRender) ? newestRender : undefined
  if (newestEnded?.production?.failure?.effect_uncertain)
    return { show: newestEnded, notice: UNCERTAIN }

  const sourceRender = requestOptions.resume ?? newestEnded
  const hasFallbackFootage =
    sourceRender && hasRenderEnded(sourceRender) && usedCharacterImageFallback(sourceRender)
  // A repeated lip sync keeps the existing footage.
  if (hasFallbackFootage && !requestOptions.lipSync)
    return buildRequest(
      { sample: requestOptions.sample, fresh: true },
      hasShotOrTimelineEdit(requestOptions) ? `${FRESH} ${UNCHANGED}` : FRESH,
    )

  const canResumeNewest =
    !hasUserChosenFootage &&
    newestEnded &&
    isSameKind(newestEnded) &&
    canRenderBeResumed(newestEnded)
  return buildRequest(
    canResumeNewest ? { ...requestOptions, resume: newestEnded } : requestOptions,
    null,
  )
}

const hasShotOrTimelineEdit = ({ shotEdit, timelineEdit }: RenderOptions): boolean =>
  shotEdit !== undefined || timelineEdit !== undefined

/**
 * Returns whether a version of the video has failed or is incomplete, but its footage exists. Only
 * the remaining steps then have to be repeated.
 */
const canRenderBeResumed = (render: VideoRender): boolean =>
  (render.production?.clip_files.length ?? 0) > 0 &&
  (render.status === 'partial' || (render.status === 'failed' && hasFailedLipSync(render)))

function buildVideoPreviewRequestBody(
  requestOptions: RenderOptions,
  brief: { id: number; revision: number },
  options: VideoOptions,
): PreviewBody {
  const { resume, replace = [], shotEdit, clipShot, timelineEdit, sample, lipSync } = requestOptions
  return {
    workspace_id: brief.id,
    expected_revision: brief.revision,
    sample_seconds: sample ? 8 : null,
    generate_now: false,
    ...(clipShot !== undefined && options.clip_review_version && { clip_review_only: true }),
    ...(resume && {
      resume_render_id: resume.id,
      replace_shots: replace,
      ...(timelineEdit && { timeline_edit: toTimelineEditPayload(timelineEdit) }),
      ...(lipSync && { lip_sync_redo: lipSync }),
      ...(shotEdit && { shot_edit: toShotEditPayload(shotEdit, options) }),
    }),
  }
}

const toTimelineEditPayload = ({ render: _, ...edit }: TimelineEdit) => edit

function toShotEditPayload({ render: _, seconds, ...edit }: ShotEdit, options: VideoOptions) {
  return options.shot_duration_edit_version ? { ...edit, seconds } : edit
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
