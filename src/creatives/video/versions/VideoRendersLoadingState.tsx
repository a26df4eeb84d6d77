import { Notice, Skeleton } from '../../../kit/ui/index.ts'
import { reloadRendersOrShowError } from '../studio/loadRendersIntoStudio.ts'
import { useBriefState, useVideo, useVideoStudio } from '../useVideo.ts'

/**
 * Returns whether the versions of the open video have loaded. Before that, an empty list doesn't
 * mean that there are no versions.
 */
export function useHaveRendersLoaded(): boolean {
  const isSaved = useBriefState(({ saved }) => saved !== null)
  return useVideo(({ rendersLoaded }) => rendersLoaded) || !isSaved
}

/**
 * Shows a placeholder while the versions of the video are loading, or the error if loading has
 * failed.
 */
export function VideoRendersLoadingState() {
  const studio = useVideoStudio()
  const hasLoaded = useHaveRendersLoaded()
  const error = useVideo((state) => state.rendersError)
  if (!error) return hasLoaded ? null : <Skeleton />
  return (
    <Notice tone="error" onRetry={() => reloadRendersOrShowError(studio)}>
      {error}
    </Notice>
  )
}
