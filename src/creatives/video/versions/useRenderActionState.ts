import { useBriefState, useVideo } from '../useVideo.ts'
import type { VideoRender } from '../renderRecords.ts'

/** Returns which actions are possible for a version of the video. */
export function useRenderActionState(render: VideoRender) {
  const busy = useVideo((state) => state.busy)
  const { dirty, revision } = useBriefState((state) => ({
    dirty: state.dirty,
    revision: state.saved?.revision,
  }))
  const matchesBrief = revision === render.revision
  const isIdleAndSaved = !busy && !dirty
  return {
    busy,
    /** Whether the brief has unsaved changes. */
    dirty,
    /** Whether the version was planned from the current revision of the video brief. */
    matchesBrief,
    /** Whether no action is running and the brief has no unsaved changes. */
    isIdleAndSaved,
    /**
     * Whether a new version can be requested that reuses this version's footage. This isn't possible
     * while the result of a request to the AI provider is unknown.
     */
    canRequestNewRender: isIdleAndSaved && matchesBrief && !render.production?.credits_pending,
  }
}
