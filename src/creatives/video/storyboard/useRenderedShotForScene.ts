import { getSavedClip } from '../plannedShots.ts'
import { getRenderPlan, getSelectedOrFirstRender } from '../renders.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useBriefState, useVideo } from '../useVideo.ts'

/**
 * Returns the shot of the selected movie that was made from this scene of the storyboard. Null if
 * there is none, or if the scenes have changed since the movie was made.
 */
export function useRenderedShotForScene(sceneIndex: number) {
  const render = useUpToDateRender()
  const shots = (render && getRenderPlan(render)?.shots) ?? []
  // `scene_index` starts at 1.
  const shot = shots.find(({ scene_index }) => scene_index === sceneIndex + 1)
  return render && shot ? { render, shot, clip: getSavedClip(render, shot.index) } : null
}

/**
 * Returns the selected movie if it was made from the brief as it is now. Each save of the brief
 * increases its `revision`.
 */
function useUpToDateRender(): VideoRender | null {
  const savedRevision = useBriefState(({ saved }) => saved?.revision)
  const dirty = useBriefState((state) => state.dirty)
  return useVideo((state) => {
    const render = getSelectedOrFirstRender(state)
    if (dirty || render?.status !== 'completed' || render.revision !== savedRevision) return null
    // If the movie was made by editing the timeline of another one, it still contains shots of that
    // movie. They also have to match the brief.
    const editedMovie = getRenderPlan(render)?.timeline_source
    return !editedMovie || editedMovie.revision === savedRevision ? render : null
  })
}
