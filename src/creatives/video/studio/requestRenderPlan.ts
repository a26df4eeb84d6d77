import { isQuotaExceededError, replaceErrorMessage } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../../lib/read.ts'
import {
  getExistingRenderOrBuildRequest,
  type RenderOptions,
  type RenderRequest,
} from '../getExistingRenderOrBuildRequest.ts'
import type { VideoOptions } from '../options.ts'
import { hasRenderEnded } from '../renderStatus.ts'
import { readRender, type VideoRender } from '../renderRecords.ts'
import {
  loadLatestBriefRevision,
  deliverResponseToChat,
  prepareConversation,
  getAssistantQuestion,
} from './conversation.ts'
import { SHORT_DURATION_MS, type VideoStudioCore } from './createVideoStudio.ts'
import { WHOLE_MOVIE, type SavedVideo } from './videoState.ts'
import {
  loadRendersIntoStudio,
  refreshVideoRenders,
  showReceivedRender,
} from './loadRendersIntoStudio.ts'
import { saveBriefIfChanged } from './saveVideoBrief.ts'

/**
 * Requests a plan for a new version of the video, and returns whether there is one. Nothing is
 * generated until the user confirms the plan.
 */
export async function requestRenderPlan(
  studio: VideoStudioCore,
  renderOptions: RenderOptions = {},
): Promise<boolean> {
  const { busy, options } = studio.getState()
  const { draft } = studio.brief.store.getState()
  if (!draft || busy || !options?.generate_authorization_version) return false
  if (renderOptions.lipSync && !canRedoLipSync(studio, renderOptions)) {
    studio.showNotice('Save or discard your draft before comparing lip sync.', 'warning')
    return false
  }
  const hasPlan = await studio.runExclusive(async (isSameBrief) => {
    const savedBrief = await saveBriefIfChanged(studio)
    studio.set({ preparingSince: Date.now(), question: null })
    try {
      const planRequest = await preparePlanRequest(studio, {
        savedBrief,
        renderOptions,
        options,
        isSameBrief,
      })
      if (!planRequest) return false
      const response = await sendPlanRequest(studio, planRequest)
      if (!isSameBrief()) return false
      showPlanResponse(studio, planRequest, response)
      return response.render !== null
    } catch (failure) {
      throw isQuotaExceededError(failure)
        ? failure
        : replaceErrorMessage(failure, `${getErrorMessage(failure)} ${RETRY_HINT}`)
    } finally {
      if (isSameBrief()) studio.set({ preparingSince: null })
    }
  })
  return hasPlan ?? false
}

/**
 * Returns whether the lip sync of an existing version can be repeated. Unsaved changes to the brief
 * prevent this, because a request for a plan would save them.
 */
function canRedoLipSync(studio: VideoStudioCore, { resume }: RenderOptions): boolean {
  const { options } = studio.getState()
  const { saved, dirty } = studio.brief.store.getState()
  return Boolean(resume && saved && !dirty && options?.lip_sync_redo_version)
}

interface PlanRequest extends RenderRequest {
  threadId: number
  /** The ID of the latest version of the video that has been completed or has failed. */
  latestEndedRenderId: number | undefined
}

interface Preparation {
  savedBrief: SavedVideo
  renderOptions: RenderOptions
  options: VideoOptions
  isSameBrief: () => boolean
}

/**
 * Loads what the request depends on, and decides what to request. Returns null if an existing
 * version was shown instead, or if the user has opened another video in the meantime. The latter is
 * checked after each request.
 */
async function preparePlanRequest(
  studio: VideoStudioCore,
  { savedBrief, renderOptions, options, isSameBrief }: Preparation,
): Promise<PlanRequest | null> {
  const latestBrief = await loadLatestBriefRevision(studio, savedBrief)
  if (!isSameBrief()) return null
  const threadId = await prepareConversation(studio, latestBrief)
  if (!isSameBrief()) return null
  const renders = await loadRendersIntoStudio(studio)
  if (!isSameBrief()) return null

  const request = getExistingRenderOrBuildRequest(renderOptions, latestBrief, renders, options)
  if ('show' in request) {
    showReceivedRender(studio, request.show)
    studio.showNotice(request.notice, 'warning')
    return null
  }
  if (request.notice) studio.showNotice(request.notice)
  return { ...request, threadId, latestEndedRenderId: renders.find(hasRenderEnded)?.id }
}

interface PlanResponse {
  /** The planned version. Null if there is none, for example because the assistant has a question. */
  render: VideoRender | null
  /** What the assistant has written in the conversation: its question, or a note about the plan. */
  conversation: unknown
  /** A message for the toast. It is only shown if the assistant hasn't written anything. */
  message: unknown
}

async function sendPlanRequest(
  studio: VideoStudioCore,
  { body, threadId, latestEndedRenderId }: PlanRequest,
): Promise<PlanResponse> {
  const { render, conversation, message } = await studio.paidRequests.add({
    path: 'videos/preview',
    takesLong: true,
    isSuccess: (answer) =>
      Boolean(answer['render'] ?? answer['conversation']) || answer['success'] !== false,
    body: { ...body, thread_id: threadId, selected_model: studio.getEnvironment().model },
    // A retry returns the plan of the previous request. Only treat a click as a retry if neither
    // the request nor the latest finished version has changed. Otherwise, that plan would be
    // outdated.
    about: [body, latestEndedRenderId],
    read: toObjectOrEmpty,
  })
  return { render: readRender(render) ?? null, conversation, message }
}

/** Shows the plan, or the question that the assistant has to ask before it can plan the video. */
function showPlanResponse(
  studio: VideoStudioCore,
  { clipShot, notice }: PlanRequest,
  response: PlanResponse,
): void {
  const { render, conversation } = response
  if (render) showPlannedRender(studio, render, clipShot)
  studio.set({ question: render ? null : getAssistantQuestion(conversation) })
  // Show the toast only briefly if it just reports the new plan, which is displayed anyway. Other
  // messages take longer to read.
  const onlyReportsNewPlan = render && !notice && !conversation
  const message = [notice, describePlanResponse(response)].filter(Boolean).join(' ')
  studio.showNotice(message, 'info', onlyReportsNewPlan ? SHORT_DURATION_MS : undefined)
  deliverResponseToChat(studio, conversation)
}

/** Shows the planned version. If only one shot was requested (`clipShot`), selects this shot. */
function showPlannedRender(
  studio: VideoStudioCore,
  render: VideoRender,
  clipShot: number | undefined,
): void {
  showReceivedRender(studio, render)
  studio.set(
    clipShot === undefined
      ? WHOLE_MOVIE
      : {
          selectedShotNumber: clipShot,
          clipOnly: true,
          sourceClip: null,
          awaitedClip: { render: render.id, shot: clipShot },
        },
  )
  void refreshVideoRenders(studio)
}

function describePlanResponse({ render, conversation, message }: PlanResponse): string {
  if (!conversation)
    return toTextOrEmpty(message) || 'Check Generated videos for the current status.'
  return render
    ? 'See the update in your conversation.'
    : 'Quorvin has a question in your conversation.'
}

const RETRY_HINT =
  'You can click Generate again. Quorvin will check the saved brief and render history before submitting another request.'
