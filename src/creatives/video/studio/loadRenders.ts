import { messageOf } from '../../../lib/messageOf.ts'
import { path } from '../../../lib/urls.ts'
import { keepSame, readRenders, type VideoRender } from '../renders.ts'
import { showAwaitedClip } from './showAwaitedClip.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'

/** Reads the versions of the open brief. Those of another one come too late. */
export async function loadRenders(
  studio: VideoStudioCore,
  signal?: AbortSignal,
): Promise<readonly VideoRender[]> {
  const { saved } = studio.brief.store.getState()
  if (!saved) return []
  const isSame = studio.brief.createSameItemCheck()
  const isNewest = studio.latestRenders.take()
  const { renders } = await studio.request(path`videos/${saved.id}/renders`, null, {
    read: readRenders,
    ...(signal && { signal }),
  })
  if (isSame() && isNewest()) {
    const { renders: known, selected } = studio.getState()
    studio.set({
      renders: keepSame(known, renders),
      selected: selected ?? renders[0]?.id ?? null,
      rendersRead: true,
      rendersFailed: null,
    })
    showAwaitedClip(studio)
  }
  return renders
}

/** The silent reading, and "Refresh". What is shown stays through a failure. */
export async function pollRenders(studio: VideoStudioCore, signal?: AbortSignal): Promise<void> {
  const isSame = studio.brief.createSameItemCheck()
  try {
    await loadRenders(studio, signal)
  } catch (failure) {
    if (isSame() && !signal?.aborted) studio.set({ rendersFailed: messageOf(failure) })
    throw failure
  }
}

/** What the user has asked for is there; what else has become of the versions can wait. */
export const refreshRenders = (studio: VideoStudioCore): Promise<unknown> =>
  loadRenders(studio).catch(() => {})

/** Puts a version in its place that a request has just answered with, and shows it. */
export function showRender(studio: VideoStudioCore, render: VideoRender): void {
  const { renders } = studio.getState()
  const isKnown = renders.some(({ id }) => id === render.id)
  studio.set({
    renders: isKnown
      ? renders.map((known) => (known.id === render.id ? render : known))
      : [render, ...renders],
    selected: render.id,
    section: 'Renders',
  })
}

/** The version on view: the chosen one, else the newest. */
export const shownRender = ({
  renders,
  selected,
}: {
  renders: readonly VideoRender[]
  selected: number | null
}): VideoRender | null => renders.find(({ id }) => id === selected) ?? renders[0] ?? null
