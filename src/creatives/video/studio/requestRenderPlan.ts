import { isQuotaExceededError, replaceErrorMessage } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { toObjectOrEmpty, toTextOrEmpty, type Fields } from '../../../lib/read.ts'
import type { PreviewRequestBody } from '../buildPreviewRequestBody.ts'
import {
  getExistingRenderOrBuildRequest,
  type RenderOptions,
} from '../getExistingRenderOrBuildRequest.ts'
import type { VideoOptions } from '../options.ts'
import { hasRenderEnded } from '../renderStatus.ts'
import { readRender, type VideoRender } from '../renderRecords.ts'
import { loadLatestBriefRevision, prepareConversation } from './conversation.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'
import { loadRendersIntoStudio, showReceivedRender } from './loadRendersIntoStudio.ts'
import { saveBriefIfChanged } from './saveVideoBrief.ts'
import { showPlanResponse, type PlanResponse } from './showPlanResponse.ts'
import type { SavedVideo } from './videoState.ts'

/**
 * Requests a plan for a new version of the video, and returns whether there is one. The plan is a
 * render that isn't generated until the user confirms it.
 */
export async function requestRenderPlan(
  studio: VideoStudioCore,
  renderOptions: RenderOptions = {},
): Promise<boolean> {
  const { busy, options: serviceFeatures } = studio.getState()
  const { draft } = studio.brief.store.getState()
  if (!draft || busy) return false
  // Without this feature, the service can't create a plan first, so the app can't request videos.
  if (!serviceFeatures?.generate_authorization_version) return false
  if (renderOptions.lipSync && !canRedoLipSync(studio, renderOptions)) {
    studio.showNotice('Save or discard your draft before comparing lip sync.', 'warning')
    return false
  }
  const hasPlan = await studio.runExclusive(async (isSameBrief) => {
    const savedBrief = await saveBriefIfChanged(studio)
    studio.setState({ preparingSince: Date.now(), question: null })
    try {
      return await preparePlan(studio, savedBrief, { renderOptions, serviceFeatures, isSameBrief })
    } catch (failure) {
      throw addRetryHint(failure)
    } finally {
      if (isSameBrief()) studio.setState({ preparingSince: null })
    }
  })
  return hasPlan ?? false
}

/** If a quota is used up, trying again doesn't help, so this doesn't suggest it. */
const addRetryHint = (failure: unknown): unknown =>
  isQuotaExceededError(failure)
    ? failure
    : replaceErrorMessage(failure, `${getErrorMessage(failure)} ${RETRY_HINT}`)

const RETRY_HINT =
  'You can click Generate again. Quorvin will check the saved brief and render history before submitting another request.'

/**
 * Returns whether the lip sync of an existing version can be repeated. Unsaved changes to the brief
 * prevent this, because a request for a plan would save them. The other conditions are always met
 * while the button for it is displayed.
 */
function canRedoLipSync(studio: VideoStudioCore, { reusedRender }: RenderOptions): boolean {
  const { options } = studio.getState()
  const { saved, dirty } = studio.brief.store.getState()
  return Boolean(reusedRender && saved && !dirty && options?.lip_sync_redo_version)
}

interface PlanOptions {
  renderOptions: RenderOptions
  serviceFeatures: VideoOptions
  /** Returns false once the user has opened another video. Nothing more is requested then. */
  isSameBrief: () => boolean
}

/**
 * Requests the plan and shows it, unless an existing version of the video is shown instead. Returns
 * whether there is a new plan. Instead of creating one, the assistant may ask a question.
 */
async function preparePlan(
  studio: VideoStudioCore,
  savedBrief: SavedVideo,
  { renderOptions, serviceFeatures, isSameBrief }: PlanOptions,
): Promise<boolean> {
  const latestBrief = await loadLatestBriefRevision(studio, savedBrief)
  if (!isSameBrief()) return false
  const threadId = await prepareConversation(studio, latestBrief)
  if (!isSameBrief()) return false
  const renders = await loadRendersIntoStudio(studio)
  if (!isSameBrief()) return false

  const renderOrRequest = getExistingRenderOrBuildRequest(
    renderOptions,
    latestBrief,
    renders,
    serviceFeatures,
  )
  if ('existingRender' in renderOrRequest) {
    showReceivedRender(studio, renderOrRequest.existingRender)
    studio.showNotice(renderOrRequest.notice, 'warning')
    return false
  }

  const request = renderOrRequest
  if (request.notice) studio.showNotice(request.notice)
  const response = await sendPlanRequest(studio, request.body, { threadId, renders })
  if (!isSameBrief()) return false
  showPlanResponse(studio, request, response)
  return response.plannedRender !== null
}

async function sendPlanRequest(
  studio: VideoStudioCore,
  body: PreviewRequestBody,
  { threadId, renders }: { threadId: number; renders: readonly VideoRender[] },
): Promise<PlanResponse> {
  const latestEndedRenderId = renders.find(hasRenderEnded)?.id
  const { render, conversation, message } = await studio.paidRequests.create({
    path: 'videos/preview',
    takesLong: true,
    // A plan or a question counts as a success, even if `success` is false.
    isSuccess: (answer) => hasPlanOrQuestion(answer) || answer['success'] !== false,
    body: { ...body, thread_id: threadId, selected_model: studio.getEnvironment().model },
    // If the response to a request with the same `identity` was lost, a retry returns the plan of that
    // request. Such a plan is outdated once another version has ended.
    identity: [body, latestEndedRenderId],
    read: toObjectOrEmpty,
  })
  return {
    plannedRender: readRender(render) ?? null,
    conversation,
    message: toTextOrEmpty(message),
  }
}

const hasPlanOrQuestion = ({ render, conversation }: Fields): boolean =>
  Boolean(render ?? conversation)
