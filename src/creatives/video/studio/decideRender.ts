import { toObjectOrEmpty } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { readRender, type VideoRender } from '../renderRecords.ts'
import { deliverResponseToChat } from './conversation.ts'
import { SHORT_DURATION_MS, type VideoStudioCore } from './createVideoStudio.ts'
import { reloadRendersSilently, showReceivedRender } from './loadRendersIntoStudio.ts'

/**
 * Confirms or cancels the plan that the service has made for a video. After an error, the user can
 * repeat the decision, which still refers to the same plan.
 */
export async function decideRender(
  studio: VideoStudioCore,
  { id }: VideoRender,
  decision: 'confirm' | 'cancel',
): Promise<void> {
  // The plan doesn't include unsaved changes to the brief.
  if (studio.brief.store.getState().dirty) return
  await studio.runExclusive(
    async (isSameBrief) => {
      try {
        const answer = toObjectOrEmpty(
          await studio.request(path`videos/renders/${id}/decision`, { decision }),
        )
        const render = readRender(answer['render'])
        if (!render) throw new Error('The answer could not be verified.')
        const conversation =
          toObjectOrEmpty(answer['render'])['conversation'] ?? answer['conversation']
        deliverResponseToChat(studio, conversation)
        if (!isSameBrief()) return
        showReceivedRender(studio, render)
        // Show the toast only briefly, because the same message stays visible next to the version.
        studio.showNotice(render.message, 'success', SHORT_DURATION_MS)
      } finally {
        // Also reload the versions after an error, because the decision may have been saved or the
        // plan may have expired.
        void reloadRendersSilently(studio)
      }
    },
    (message) =>
      `${message} Check render history before starting another request; retrying this decision uses the same preview.`,
  )
}
