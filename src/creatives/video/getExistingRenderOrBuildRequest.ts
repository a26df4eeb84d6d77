import { buildPreviewRequestBody, type PreviewRequestBody } from './buildPreviewRequestBody.ts'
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
 * What to generate. The user can choose one of these combinations:
 * - `{}`: the whole video
 * - `{ sample }`: the 8-second test video
 * - `{ fresh }`: the whole video, without reusing any footage
 * - `{ reusedRender }`: finishes an existing version, or assembles it again
 * - `{ reusedRender, lipSync }`: repeats only the lip sync of an existing version
 * - `{ reusedRender, regeneratedShots, shotEdit }`: edits one shot of an existing version
 * - `{ reusedRender, regeneratedShots, timelineEdit }`: adds, replaces, removes or moves a shot
 *
 * The last two also contain `shotToReview` if the user reviews the new shot before it becomes part
 * of the movie. `decideWhichFootageToReuse` may change what is reused.
 */
export interface RenderOptions {
  /** An existing version of the video, finished or not, whose footage the new request reuses. */
  reusedRender?: VideoRender | undefined
  /** Whether to generate everything again, instead of reusing footage of earlier versions. */
  fresh?: boolean | undefined
  /** The numbers of the shots to generate again. */
  regeneratedShots?: readonly number[] | undefined
  shotEdit?: ShotEdit | undefined
  /** The number of the shot to review. Only this shot is then generated, and not the movie. */
  shotToReview?: number | undefined
  timelineEdit?: TimelineEdit | undefined
  /** Whether to request the 8-second test video. */
  sample?: boolean | undefined
  /** If set, only the lip sync is repeated, in this quality. */
  lipSync?: 'basic' | 'advanced' | undefined
}

/** An existing version that is shown to the user. No other one is requested then. */
interface RenderToShow {
  existingRender: VideoRender
  notice: string
}

/** A request for `videos/preview`. */
export interface RenderRequest {
  body: PreviewRequestBody
  /** A message about what is requested instead of what the user has chosen. */
  notice: string | null
  /** The number of the shot, if only one is requested. */
  shotToReview: number | undefined
}

/**
 * Decides whether to send a request for a video, and which existing footage it reuses. This
 * determines how much the user pays. `renders` are the versions of the video, newest first.
 */
export function getExistingRenderOrBuildRequest(
  chosenOptions: RenderOptions,
  brief: { id: number; revision: number },
  renders: readonly VideoRender[],
  serviceFeatures: VideoOptions,
): RenderToShow | RenderRequest {
  const pendingRender = renders.find(isRenderPending)
  if (pendingRender) return { existingRender: pendingRender, notice: STILL_RUNNING }

  const currentRenders = renders.filter(({ revision }) => revision === brief.revision)
  const waitingPlan = currentRenders.find(({ status }) => status === 'awaiting_confirmation')
  if (waitingPlan && !hasUserChosenFootage(chosenOptions) && isSameKind(waitingPlan, chosenOptions))
    return { existingRender: waitingPlan, notice: PLANNED_ALREADY }

  const [newestRender] = currentRenders
  const newestEndedRender = newestRender && hasRenderEnded(newestRender) ? newestRender : undefined
  if (newestEndedRender?.production?.failure?.effect_uncertain)
    return { existingRender: newestEndedRender, notice: UNCERTAIN }

  const { options, notice } = decideWhichFootageToReuse(chosenOptions, newestEndedRender)
  return {
    body: buildPreviewRequestBody(options, brief, serviceFeatures),
    notice,
    shotToReview: options.shotToReview,
  }
}

const hasUserChosenFootage = ({ reusedRender, fresh }: RenderOptions): boolean =>
  Boolean(reusedRender || fresh)

/** Returns whether a version is a test video or a full video, like the requested one. */
const isSameKind = (render: VideoRender, { sample = false }: RenderOptions): boolean =>
  (getRenderPlan(render)?.sample ?? false) === sample

interface FootageDecision {
  options: RenderOptions
  /** Why `options` aren't what the user has chosen. */
  notice: string | null
}

/** Returns the options for the request. They can differ from those that the user has chosen. */
function decideWhichFootageToReuse(
  chosenOptions: RenderOptions,
  newestEndedRender: VideoRender | undefined,
): FootageDecision {
  const asChosen = { options: chosenOptions, notice: null }
  // A repeated lip sync always keeps the existing footage.
  if (chosenOptions.lipSync) return asChosen

  const footageSource = chosenOptions.reusedRender ?? newestEndedRender
  if (footageSource && hasUnusableFootage(footageSource)) return generateEverything(chosenOptions)

  if (hasUserChosenFootage(chosenOptions)) return asChosen
  const canContinueNewest =
    newestEndedRender !== undefined &&
    isSameKind(newestEndedRender, chosenOptions) &&
    canRenderBeContinued(newestEndedRender)
  if (!canContinueNewest) return asChosen
  return { options: { ...chosenOptions, reusedRender: newestEndedRender }, notice: null }
}

const hasUnusableFootage = (render: VideoRender): boolean =>
  hasRenderEnded(render) && !canReuseFootage(render)

function generateEverything({ sample, shotEdit, timelineEdit }: RenderOptions): FootageDecision {
  const leavesOutEdit = Boolean(shotEdit ?? timelineEdit)
  return {
    options: { sample, fresh: true },
    notice: leavesOutEdit
      ? `${FRESH_VERSION_NOTICE} ${EDIT_LEFT_OUT_NOTICE}`
      : FRESH_VERSION_NOTICE,
  }
}

/**
 * Returns whether a version of the video has failed or is incomplete, but its footage exists. Only
 * the remaining steps then have to be repeated.
 */
const canRenderBeContinued = (render: VideoRender): boolean =>
  (render.production?.clip_files.length ?? 0) > 0 &&
  (render.status === 'partial' || (render.status === 'failed' && hasFailedLipSync(render)))

const STILL_RUNNING =
  'This video may still be running or needs its provider result checked. No second render was submitted.'
const PLANNED_ALREADY =
  'Review this plan, then choose “Confirm & generate.” Nothing new has started.'
const UNCERTAIN =
  'The provider outcome is uncertain. The studio stopped to avoid generating anything twice.'
const FRESH_VERSION_NOTICE =
  'Preparing a fresh version. The earlier shots that restarted on the isolated character image will not be reused.'
const EDIT_LEFT_OUT_NOTICE = 'Your edit isn’t included. It stays with the earlier version.'
