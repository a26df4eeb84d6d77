import type { RenderRequest } from '../getExistingRenderOrBuildRequest.ts'
import type { VideoRender } from '../renderRecords.ts'
import { deliverResponseToChat, getAssistantQuestion } from './conversation.ts'
import { SHORT_DURATION_MS, type VideoStudioCore } from './createVideoStudio.ts'
import { reloadRendersSilently, showReceivedRender } from './loadRendersIntoStudio.ts'
import { getStateToAwaitShot, STATE_TO_PLAY_MOVIE } from './videoState.ts'

/** The service's response to a request for a plan. */
export interface PlanResponse {
  /** The planned version. Null if there is none, for example if the assistant has a question. */
  plannedRender: VideoRender | null
  /**
   * The assistant's message in the conversation, as the service has sent it: a question, or a note
   * about the plan.
   */
  conversation: unknown
  /** A message for the toast. It is only shown if the assistant hasn't written anything. */
  message: string
}

/** Shows the plan, or the question that the assistant has to ask before it can plan the video. */
export function showPlanResponse(
  studio: VideoStudioCore,
  { shotToReview, notice: requestNotice }: RenderRequest,
  response: PlanResponse,
): void {
  const { plannedRender, conversation } = response
  if (plannedRender) {
    showReceivedRender(studio, plannedRender)
    const isSingleShot = shotToReview !== undefined
    studio.setState(
      isSingleShot ? getStateToAwaitShot(plannedRender.id, shotToReview) : STATE_TO_PLAY_MOVIE,
    )
    void reloadRendersSilently(studio)
  }
  studio.setState({ question: plannedRender ? null : getAssistantQuestion(conversation) })
  showPlanToast(studio, requestNotice, response)
  deliverResponseToChat(studio, conversation)
}

function showPlanToast(
  studio: VideoStudioCore,
  requestNotice: string | null,
  response: PlanResponse,
): void {
  // This toast replaces the earlier one with the notice about the request, so repeat that text.
  const text = [requestNotice, describePlanResponse(response)].filter(Boolean).join(' ')
  // The new plan is displayed anyway, so a toast that only reports it can disappear soon. Other
  // messages take longer to read.
  const onlyReportsNewPlan = response.plannedRender && !requestNotice && !response.conversation
  studio.showNotice(text, 'info', onlyReportsNewPlan ? SHORT_DURATION_MS : undefined)
}

function describePlanResponse({ plannedRender, conversation, message }: PlanResponse): string {
  if (!conversation) return message || 'Check Generated videos for the current status.'
  return plannedRender
    ? 'See the update in your conversation.'
    : 'Quorvin has a question in your conversation.'
}
