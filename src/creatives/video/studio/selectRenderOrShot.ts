import type { VideoStudioCore } from './createVideoStudio.ts'
import { confirmAndDiscardShotOrTimelineEdits } from './edits.ts'
import { getStateToPlayShot, STATE_TO_PLAY_MOVIE } from './videoState.ts'

/** Shows another version of the movie, from its beginning. */
export function selectRender(studio: VideoStudioCore, id: number): void {
  const { shotEdit, timelineEdit } = studio.getState()
  // Only ask about unsent edits if they belong to another version of the movie. Edits of the chosen
  // version are kept.
  const isRenderBeingEdited = (shotEdit ?? timelineEdit)?.current.renderId === id
  if (!isRenderBeingEdited && !confirmAndDiscardShotOrTimelineEdits(studio)) return
  studio.setState({ ...STATE_TO_PLAY_MOVIE, selectedRenderId: id })
}

/**
 * Opens the tab with the generated videos, and plays one shot of a movie there. Asks first if the
 * user has unsent edits.
 */
export function openShotInPlayer(studio: VideoStudioCore, renderId: number, shot: number): void {
  if (!confirmAndDiscardShotOrTimelineEdits(studio)) return
  studio.setState({
    section: 'Renders',
    selectedRenderId: renderId,
    ...getStateToPlayShot(shot),
    awaitedShot: null,
  })
}

/**
 * Selects a shot of the movie and makes the player play only this shot. If an editor is open, it
 * still edits the shot that it was opened for. If another shot is being generated, it still opens
 * as soon as it is ready.
 */
export const selectMovieShot = (studio: VideoStudioCore, shotNumber: number): void =>
  studio.setState(getStateToPlayShot(shotNumber))
