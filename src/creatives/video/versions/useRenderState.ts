import { useBrief, useVideo } from '../useVideo.ts'
import type { VideoRender } from '../renders.ts'

/** Returns which actions are possible for this version. */
export function useRenderState(render: VideoRender) {
  const busy = useVideo((state) => state.busy)
  const { dirty, revision } = useBrief((brief) => ({
    dirty: brief.dirty,
    revision: brief.saved?.revision,
  }))
  const isCurrent = revision === render.revision
  const isIdle = !busy && !dirty
  return {
    busy,
    /** Whether the brief has unsaved changes. */
    dirty,
    /** Whether the version was planned from the current revision of the brief. */
    isCurrent,
    isIdle,
    /**
     * Whether the version's footage can be reused. All requests to the provider must have been
     * confirmed.
     */
    canResume: isIdle && isCurrent && !render.production?.credits_pending,
  }
}
