import { isQuotaExceededError, replaceErrorMessage } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../../lib/read.ts'
import {
  getExistingRenderOrBuildRequest,
  type RenderOptions,
} from '../getExistingRenderOrBuildRequest.ts'
import { hasRenderEnded, readRender } from '../renders.ts'
import {
  loadLatestBriefRevision,
  deliverResponseToChat,
  prepareConversation,
  getAssistantQuestion,
} from './conversation.ts'
import { SHORT_DURATION_MS, type VideoStudioCore } from './createVideoStudio.ts'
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
  const { draft, saved: savedBrief, dirty } = studio.brief.store.getState()
  if (!draft || busy || !options?.generate_authorization_version) return false
  if (
    renderOptions.lipSync &&
    (!renderOptions.resume || !savedBrief || dirty || !options.lip_sync_redo_version)
  ) {
    studio.showNotice('Save or discard your draft before comparing lip sync.', 'warning')
    return false
  }
  const hasPlan = await studio.runExclusive(async (isSameBrief) => {
    const savedDraft = await saveBriefIfChanged(studio)
    studio.set({ preparingSince: Date.now(), question: null })
    try {
      return await requestRenderPlanForBrief(savedDraft, isSameBrief)
    } catch (failure) {
      throw isQuotaExceededError(failure)
        ? failure
        : replaceErrorMessage(failure, `${getErrorMessage(failure)} ${RETRY_HINT}`)
    } finally {
      if (isSameBrief()) studio.set({ preparingSince: null })
    }
  })
  return hasPlan ?? false

  async function requestRenderPlanForBrief(
    savedDraft: Awaited<ReturnType<typeof saveBriefIfChanged>>,
    isSameBrief: () => boolean,
  ) {
    const saved = await loadLatestBriefRevision(studio, savedDraft)
    const thread_id = isSameBrief() && (await prepareConversation(studio, saved))
    const renders = isSameBrief() && (await loadRendersIntoStudio(studio))
    if (!renders || !isSameBrief() || !options) return false
    const plannedRequest = getExistingRenderOrBuildRequest(renderOptions, saved, renders, options)
    if ('show' in plannedRequest) {
      showReceivedRender(studio, plannedRequest.show)
      studio.showNotice(plannedRequest.notice, 'warning')
      return false
    }
    if (plannedRequest.notice) studio.showNotice(plannedRequest.notice)
    const answer = await studio.once.add({
      path: 'videos/preview',
      takesLong: true,
      isSuccess: ({ render, conversation, success }) =>
        Boolean(render ?? conversation) || success !== false,
      body: { ...plannedRequest.body, thread_id, selected_model: studio.getEnvironment().model },
      // A retry returns the plan of the previous request. Only treat a click as a retry if neither
      // the request nor the latest finished version has changed. Otherwise, that plan would be
      // outdated.
      about: [plannedRequest.body, renders.find(hasRenderEnded)?.id],
      read: toObjectOrEmpty,
    })
    const render = answer['render'] ? readRender(answer['render']) : undefined
    if (!isSameBrief()) return false
    if (render) {
      showReceivedRender(studio, render)
      const { clipShot } = plannedRequest
      studio.set({
        shot: clipShot ?? null,
        clipOnly: clipShot !== undefined,
        sourceClip: null,
        awaitedClip: clipShot === undefined ? null : { render: render.id, shot: clipShot },
      })
      void refreshVideoRenders(studio)
    }
    const question = render ? null : getAssistantQuestion(answer['conversation'])
    studio.set({ question })
    // Show the toast only briefly if it just reports the new plan, which is displayed anyway. Other
    // messages take longer to read.
    const isVisible = !plannedRequest.notice && render && !answer['conversation']
    const message = [plannedRequest.notice, describeRenderRequestResult(answer, Boolean(render))]
      .filter(Boolean)
      .join(' ')
    studio.showNotice(message, 'info', isVisible ? SHORT_DURATION_MS : undefined)
    deliverResponseToChat(studio, answer['conversation'])
    return Boolean(render)
  }
}

function describeRenderRequestResult(
  { conversation, message }: Record<string, unknown>,
  hasRender: boolean,
): string {
  if (!conversation)
    return toTextOrEmpty(message) || 'Check Generated videos for the current status.'
  return hasRender
    ? 'See the update in your conversation.'
    : 'Quorvin has a question in your conversation.'
}

const RETRY_HINT =
  'You can click Generate again. Quorvin will check the saved brief and render history before submitting another request.'
