import { toTextOrEmpty } from '../../../lib/read.ts'
import type { RenderRequest } from '../getExistingRenderOrBuildRequest.ts'
import type { VideoRender } from '../renderRecords.ts'
import { deliverResponseToChat, getAssistantQuestion } from './conversation.ts'
import { SHORT_DURATION_MS, type VideoStudioCore } from './createVideoStudio.ts'
import { refreshVideoRenders, showReceivedRender } from './loadRendersIntoStudio.ts'
import { WHOLE_MOVIE } from './videoState.ts'

export interface PlanResponse {
  /** The planned version. Null if there is none, for example if the assistant has a question. */
  render: VideoRender | null
  /** What the assistant has written in the conversation: its question, or a note about the plan. */
  conversation: unknown
  /** A message for the toast. It is only shown if the assistant hasn't written anything. */
  message: unknown
}

/** Shows the plan, or the question that the assistant has to ask before it can plan the video. */
export function showPlanResponse(
  studio: VideoStudioCore,
  { clipShot, notice }: RenderRequest,
  response: PlanResponse,
): void {
  const { render, conversation } = response
  if (render) showPlannedRender(studio, render, clipShot)
  studio.set({ question: render ? null : getAssistantQuestion(conversation) })
  showPlanToast(studio, notice, response)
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

/**
 * Shows a toast about the response. It replaces the earlier one with the `notice` about the request,
 * so it repeats that text.
 */
function showPlanToast(
  studio: VideoStudioCore,
  notice: string | null,
  response: PlanResponse,
): void {
  const text = [notice, describePlanResponse(response)].filter(Boolean).join(' ')
  // The new plan is displayed anyway, so a toast that only reports it can disappear soon. Other
  // messages take longer to read.
  const onlyReportsNewPlan = response.render && !notice && !response.conversation
  studio.showNotice(text, 'info', onlyReportsNewPlan ? SHORT_DURATION_MS : undefined)
}

function describePlanResponse({ render, conversation, message }: PlanResponse): string {
  if (!conversation)
    return toTextOrEmpty(message) || 'Check Generated videos for the current status.'
  return render
    ? 'See the update in your conversation.'
    : 'Quorvin has a question in your conversation.'
}
