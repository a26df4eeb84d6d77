import { isQuotaExceededError, replaceErrorMessage } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { toObjectOrEmpty, toTextOrEmpty, type Fields } from '../../../lib/read.ts'
import {
  getExistingRenderOrBuildRequest,
  type RenderOptions,
  type RenderRequest,
} from '../getExistingRenderOrBuildRequest.ts'
import { hasRenderEnded } from '../renderStatus.ts'
import { readRender, type VideoRender } from '../renderRecords.ts'
import { loadLatestBriefRevision, prepareConversation } from './conversation.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'
import { loadRendersIntoStudio, showReceivedRender } from './loadRendersIntoStudio.ts'
import { saveBriefIfChanged } from './saveVideoBrief.ts'
import { showPlanResponse, type PlanResponse } from './showPlanResponse.ts'
import type { SavedVideo } from './videoState.ts'

/**
 * Requests a plan for a new version of the video, and returns whether there is one. Nothing is
 * generated until the user confirms the plan.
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
      const basis = await loadPlanBasis(studio, savedBrief, isSameBrief)
      if (!basis) return false
      const renderOrRequest = getExistingRenderOrBuildRequest(
        renderOptions,
        basis.brief,
        basis.renders,
        serviceFeatures,
      )
      if ('existingRender' in renderOrRequest) {
        showReceivedRender(studio, renderOrRequest.existingRender)
        studio.showNotice(renderOrRequest.notice, 'warning')
        return false
      }
      return await sendRequestAndShowPlan(studio, renderOrRequest, basis, isSameBrief)
    } catch (failure) {
      // If a quota is used up, trying again doesn't help, so don't suggest it.
      if (isQuotaExceededError(failure)) throw failure
      throw replaceErrorMessage(failure, `${getErrorMessage(failure)} ${RETRY_HINT}`)
    } finally {
      if (isSameBrief()) studio.setState({ preparingSince: null })
    }
  })
  return hasPlan ?? false
}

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

/** The latest data on which the request for a plan is based. */
interface PlanBasis {
  brief: SavedVideo
  /** The conversation in which the assistant can ask questions about the plan. */
  threadId: number
  /** The existing versions of the video, newest first. */
  renders: readonly VideoRender[]
}

/** Returns null if the user has opened another video in the meantime. */
async function loadPlanBasis(
  studio: VideoStudioCore,
  savedBrief: SavedVideo,
  isSameBrief: () => boolean,
): Promise<PlanBasis | null> {
  const brief = await loadLatestBriefRevision(studio, savedBrief)
  if (!isSameBrief()) return null
  const threadId = await prepareConversation(studio, brief)
  if (!isSameBrief()) return null
  const renders = await loadRendersIntoStudio(studio)
  return isSameBrief() ? { brief, threadId, renders } : null
}

/** Returns whether the service has created a plan. Instead, the assistant may have a question. */
async function sendRequestAndShowPlan(
  studio: VideoStudioCore,
  request: RenderRequest,
  basis: PlanBasis,
  isSameBrief: () => boolean,
): Promise<boolean> {
  if (request.notice) studio.showNotice(request.notice)
  const response = await sendPlanRequest(studio, request, basis)
  if (!isSameBrief()) return false
  showPlanResponse(studio, request, response)
  return response.render !== null
}

async function sendPlanRequest(
  studio: VideoStudioCore,
  { body }: RenderRequest,
  { threadId, renders }: PlanBasis,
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
    render: readRender(render) ?? null,
    conversation,
    message: toTextOrEmpty(message),
  }
}

const hasPlanOrQuestion = ({ render, conversation }: Fields): boolean =>
  Boolean(render ?? conversation)
