import { Notice, Skeleton } from '../../../kit/ui/index.ts'
import { pollRenders } from '../studio/loadRenders.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'

/** The versions are known: only then can there be none. */
export function useRendersRead(): boolean {
  const isSaved = useBrief(({ saved }) => saved !== null)
  return useVideo(({ rendersLoaded }) => rendersLoaded) || !isSaved
}

/** Stands in for the versions while they are read, and says why that has failed. */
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
