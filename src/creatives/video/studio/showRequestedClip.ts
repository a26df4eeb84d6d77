import { getShotClip } from '../plannedShots.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'
import { discardShotEdits, hasUnsentMovieEdits } from './edits.ts'

const STOPPED = ['partial', 'attention', 'failed']

/**
 * Shows the shot that the user is waiting for, once it has been generated. Does nothing while the
 * user has unsent edits.
 */
export function showRequestedClip(studio: VideoStudioCore): void {
  const { awaitedClip, renders } = studio.getState()
  const render = awaitedClip && renders.find(({ id }) => id === awaitedClip.render)
  if (!render || hasUnsentMovieEdits(studio)) return
  const { shot } = awaitedClip
  const showClip = (message: string, clipOptions: { clipOnly: boolean; isRaw?: boolean }) => {
    const { clipOnly, isRaw = false } = clipOptions
    studio.set({
      selectedRenderId: render.id,
      selectedShotNumber: shot,
      clipOnly,
      sourceClip: isRaw ? awaitedClip : null,
      awaitedClip: null,
    })
    discardShotEdits(studio)
    studio.showNotice(message)
  }
  if (render.file_id && render.status === 'clip_ready')
    showClip(
      `Shot ${shot} is ready to watch. Approve it to assemble the full movie; no other footage will be regenerated.`,
      { clipOnly: false },
    )
  else if (render.file_id && render.status === 'clip_needs_review')
    showClip(
      `Shot ${shot} was saved, but the visual review did not confirm your requested change. Watch it before deciding whether to use it.`,
      { clipOnly: false },
    )
  else if (render.file_id && render.status === 'completed')
    showClip(
      `Shot ${shot} is ready. The player is limited to this clip; choose the next shot when you are ready.`,
      { clipOnly: true },
    )
  else if (STOPPED.includes(render.status)) {
    if (getShotClip(render, shot))
      showClip(
        `Shot ${shot} is saved for review. Full assembly did not finish; the source clip is available.`,
        { clipOnly: true, isRaw: true },
      )
    else studio.set({ awaitedClip: null })
  }
}
