import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { path } from '../../../lib/urls.ts'
import { readRenders, type VideoRender } from '../renderRecords.ts'
import { showAwaitedShot } from './showAwaitedShot.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'

/**
 * Loads the versions of the open video. The response is ignored if another video has been opened.
 */
export async function loadRendersIntoStudio(
  studio: VideoStudioCore,
  signal?: AbortSignal,
): Promise<readonly VideoRender[]> {
  const { saved } = studio.brief.store.getState()
  if (!saved) return []
  const isSameBrief = studio.brief.createSameItemCheck()
  const isNewest = studio.rendersRequestTracker.start()
  const answer = await studio.request(path`videos/${saved.id}/renders`, null, {
    read: readRenders,
    ...(signal && { signal }),
  })
  const { renders: previousRenders, selectedRenderId } = studio.getState()
  const renders = answer.renders ?? previousRenders
  if (isSameBrief() && isNewest()) {
    studio.setState({
      renders: reuseUnchangedRenders(previousRenders, renders),
      selectedRenderId: selectedRenderId ?? renders[0]?.id ?? null,
      rendersLoaded: true,
      rendersError: null,
    })
    showAwaitedShot(studio)
  }
  return renders
}

/**
 * Returns the newly loaded versions of the video. Unchanged ones remain the same objects, so that
 * their components don't re-render.
 */
function reuseUnchangedRenders(
  previous: readonly VideoRender[],
  newer: readonly VideoRender[],
): readonly VideoRender[] {
  const result = newer.map((render) => {
    const previousRender = previous.find(({ id }) => id === render.id)
    return previousRender && sameJsonContent(previousRender, render) ? previousRender : render
  })
  const isUnchanged =
    result.length === previous.length && result.every((render, index) => render === previous[index])
  return isUnchanged ? previous : result
}

/**
 * Loads the versions of the open video for `usePoll`. If that fails, the versions that have already
 * loaded are kept and the error is shown. It is also thrown, so that `usePoll` notices it.
 */
export async function pollRenders(studio: VideoStudioCore, signal?: AbortSignal): Promise<void> {
  const isSameBrief = studio.brief.createSameItemCheck()
  try {
    await loadRendersIntoStudio(studio, signal)
  } catch (failure) {
    if (isSameBrief() && !signal?.aborted)
      studio.setState({ rendersError: getErrorMessage(failure) })
    throw failure
  }
}

/** Reloads the versions of the open video after a click, and shows the error if that fails. */
export const reloadRendersOrShowError = (studio: VideoStudioCore): void =>
  void pollRenders(studio).catch(() => {})

/**
 * Reloads the versions of the open video after an action. Errors are ignored, because the next poll
 * tries again.
 */
export const reloadRendersSilently = (studio: VideoStudioCore): Promise<unknown> =>
  loadRendersIntoStudio(studio).catch(() => {})

/**
 * Selects a version of the video that the service has returned, after adding it to the list or
 * replacing its old data there.
 */
export function showReceivedRender(studio: VideoStudioCore, render: VideoRender): void {
  const { renders } = studio.getState()
  const isKnown = renders.some(({ id }) => id === render.id)
  studio.setState({
    renders: isKnown
      ? renders.map((each) => (each.id === render.id ? render : each))
      : [render, ...renders],
    selectedRenderId: render.id,
    section: 'Renders',
  })
}
