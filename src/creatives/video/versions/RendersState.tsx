import { Notice, Skeleton } from '../../../kit/ui/index.ts'
import { pollRenders } from '../studio/loadRenders.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'

/**
 * Whether the versions have loaded. Before that, an empty list doesn't mean that there are none.
 */
export function useRendersRead(): boolean {
  const isSaved = useBrief(({ saved }) => saved !== null)
  return useVideo(({ rendersLoaded }) => rendersLoaded) || !isSaved
}

/** A placeholder while the versions are loading, or the error if loading has failed. */
export function RendersState() {
  const studio = useVideoStudio()
  const isRead = useRendersRead()
  const failed = useVideo((state) => state.rendersError)
  if (!failed) return isRead ? null : <Skeleton />
  return (
    <Notice tone="error" onRetry={() => void pollRenders(studio).catch(() => {})}>
      {failed}
    </Notice>
  )
}
