import { getShotClip } from '../plannedShots.ts'
import type { VideoRender } from '../renderRecords.ts'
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
  const result = getGeneratedClip(render, shot)
  if (result) {
    studio.set({
      selectedRenderId: render.id,
      selectedShotNumber: shot,
      clipOnly: result.clipOnly,
      sourceClip: result.playsSource ? awaitedClip : null,
      awaitedClip: null,
    })
    discardShotEdits(studio)
    studio.showNotice(result.message)
  } else if (STOPPED.includes(render.status)) studio.set({ awaitedClip: null })
}

interface GeneratedClip {
  message: string
  /** Whether the player only plays this shot. */
  clipOnly: boolean
  /** Whether the player shows the original footage, because the movie wasn't finished. */
  playsSource?: boolean
}

/** Returns how to show the generated shot, or null if there is nothing to show. */
function getGeneratedClip(render: VideoRender, shot: number): GeneratedClip | null {
  const { file_id, status } = render
  if (file_id && status === 'clip_ready')
    return {
      message: `Shot ${shot} is ready to watch. Approve it to assemble the full movie; no other footage will be regenerated.`,
      clipOnly: false,
    }
  if (file_id && status === 'clip_needs_review')
    return {
      message: `Shot ${shot} was saved, but the visual review did not confirm your requested change. Watch it before deciding whether to use it.`,
      clipOnly: false,
    }
  if (file_id && status === 'completed')
    return {
      message: `Shot ${shot} is ready. The player is limited to this clip; choose the next shot when you are ready.`,
      clipOnly: true,
    }
  if (STOPPED.includes(status) && getShotClip(render, shot))
    return {
      message: `Shot ${shot} is saved for review. Full assembly did not finish; the source clip is available.`,
      clipOnly: true,
      playsSource: true,
    }
  return null
}
