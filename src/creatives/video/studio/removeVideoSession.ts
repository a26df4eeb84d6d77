/*
 * Removes a saved video in a fixed order: check its renders, ask the user, remove it, then reset
 * the studio if that video was open. The steps from the render check on share one `runExclusive`
 * call. A refusal gives false, while a pending render throws.
 */
import { createConfirmIfPanelStillVisible } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { isRenderPending } from '../renderStatus.ts'
import { readRenders } from '../renderRecords.ts'
import { SHORT_DURATION_MS, type VideoStudioCore } from './createVideoStudio.ts'
import { confirmDiscardVideo } from './openVideo.ts'

/**
 * Deletes a saved video after a confirmation, and returns whether it was deleted. Its files are
 * kept in My Files.
 */
export async function removeVideoSession(
  studio: VideoStudioCore,
  { id, name, revision }: { id: number; name: string; revision: number },
  { onConfirmed }: { onConfirmed?: () => void } = {},
): Promise<boolean> {
  const isOpen = () => studio.brief.store.getState().saved?.id === id
  // `confirmDiscardVideo` is only called if the video to remove is the open one, so removing
  // another video doesn't touch the current draft.
  if (studio.getState().busy || (isOpen() && !confirmDiscardVideo(studio))) return false
  // Create this before the request, to notice if the user leaves the panel during it.
  const confirmIfStillVisible = createConfirmIfPanelStillVisible()
  const isRemoved = await studio.runExclusive(async () => {
    const { renders } = await studio.request(path`videos/${id}/renders`, null, {
      read: readRenders,
    })
    // This check precedes the question, so the user isn't asked about a video that can't be
    // removed yet.
    if (
      renders?.some(
        (render) => isRenderPending(render) || render.status === 'awaiting_confirmation',
      )
    )
      throw new Error(
        'This session has a pending render or approval. Finish or cancel it before removing the session.',
      )
    const question = `Remove “${name}” from Video sessions? Generated files and uploads stay in My Files.`
    if (!confirmIfStillVisible(question)) return false
    onConfirmed?.()
    // Read this before the removal, because `isOpen` looks at the current `saved`, which the
    // removal can change.
    const wasOpen = isOpen()
    await studio.brief.remove({ id, revision })
    if (wasOpen) studio.resetBriefState({ view: 'home' })
    studio.showNotice(
      'Video session removed. Its media remains in My Files.',
      'success',
      SHORT_DURATION_MS,
    )
    return true
  })
  return isRemoved ?? false
}
