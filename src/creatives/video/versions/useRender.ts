import { useBrief, useVideo } from '../useVideo.ts'
import type { VideoRender } from '../renders.ts'

/** What may be done with this version at the moment. */
export function useRender(render: VideoRender) {
  const busy = useVideo((state) => state.busy)
  const { dirty, revision } = useBrief((brief) => ({
    dirty: brief.dirty,
    revision: brief.saved?.revision,
  }))
  const isCurrent = revision === render.revision
  const isFree = !busy && !dirty
  return {
    busy,
    /** The brief says something else than what is saved of it. */
    dirty,
    /** It was planned from the brief as it is saved now. */
    isCurrent,
    isFree,
    /** It can be gone on with: nothing of it is still being settled with the provider. */
    canGoOn: isFree && isCurrent && !render.production?.credits_pending,
  }
}
