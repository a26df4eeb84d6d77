import { getSavedClip } from '../plannedShots.ts'
import type { VideoRender } from '../renderRecords.ts'
import { hasRenderStoppedUnfinished } from '../renderStatus.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'
import { discardShotOrTimelineEdits, hasUnsentMovieEdits } from './edits.ts'

/**
 * Shows the shot that the user is waiting for, once it has been generated. Does nothing while the
 * user has unsent edits.
 */
export function showAwaitedShot(studio: VideoStudioCore): void {
  const { awaitedShot, renders } = studio.getState()
  const render = awaitedShot && renders.find(({ id }) => id === awaitedShot.renderId)
  if (!render || hasUnsentMovieEdits(studio.getState())) return
  const { shot: shotNumber } = awaitedShot
  const presentation = getShotPresentation(render, shotNumber)
  if (!presentation) {
    if (hasRenderStoppedUnfinished(render)) studio.setState({ awaitedShot: null })
    return
  }
  studio.setState({
    selectedRenderId: render.id,
    selectedShotNumber: shotNumber,
    playsOnlyShot: presentation.playsOnlyShot,
    selectedSavedClip: presentation.playsSavedClip ? awaitedShot : null,
    awaitedShot: null,
  })
  discardShotOrTimelineEdits(studio)
  studio.showNotice(presentation.message)
}

interface ShotPresentation {
  message: string
  /** Whether the player plays only this shot, and not everything that was generated. */
  playsOnlyShot: boolean
  /** Whether the player plays the saved clip of the shot, because the movie wasn't finished. */
  playsSavedClip?: boolean
}

/** Returns how to show the generated shot, or null if there is nothing to show. */
function getShotPresentation(render: VideoRender, shotNumber: number): ShotPresentation | null {
  const { file_id, status } = render
  if (file_id && status === 'clip_ready')
    return {
      message: `Shot ${shotNumber} is ready to watch. Approve it to assemble the full movie; no other footage will be regenerated.`,
      playsOnlyShot: false,
    }
  if (file_id && status === 'clip_needs_review')
    return {
      message: `Shot ${shotNumber} was saved, but the visual review did not confirm your requested change. Watch it before deciding whether to use it.`,
      playsOnlyShot: false,
    }
  if (file_id && status === 'completed')
    return {
      message: `Shot ${shotNumber} is ready. The player is limited to this clip; choose the next shot when you are ready.`,
      playsOnlyShot: true,
    }
  if (hasRenderStoppedUnfinished(render) && getSavedClip(render, shotNumber))
    return {
      message: `Shot ${shotNumber} is saved for review. Full assembly did not finish; the source clip is available.`,
      playsOnlyShot: true,
      playsSavedClip: true,
    }
  return null
}
