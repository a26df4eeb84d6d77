import { useState } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import { loadMockupRevision, type Mockup } from './mockups.ts'

/** `current` is the working version of the mockup, `candidate` the proposed one. */
export type MockupView = 'current' | 'candidate'

export type DisplayedMockup = ReturnType<typeof useDisplayedMockup>

/**
 * Returns which version of a mockup the preview shows, and functions that show another one. It is
 * either one of the two latest versions (`view`), or the mockup in an earlier revision of its
 * design.
 */
export function useDisplayedMockup(id: number, { current, candidate }: Mockup) {
  /** Whether the user has switched from the proposed version to the working version. */
  const [prefersWorkingVersion, setPrefersWorkingVersion] = useState(false)
  const [viewedRevision, setViewedRevision] = useState<number | null>(null)
  const view: MockupView =
    candidate && !(current && prefersWorkingVersion) ? 'candidate' : 'current'
  const earlierMockup = useLoad(
    ['mockup version', id, viewedRevision],
    (signal) => loadMockupRevision(id, viewedRevision ?? 0, signal),
    { enabled: viewedRevision !== null },
  )
  const sharedValues = {
    /** While an earlier revision is displayed, `showLatest` returns to this view. */
    view,
    /** The earlier revision that is displayed. Null for the latest one. */
    viewedRevision,
    showView(newView: MockupView) {
      setViewedRevision(null)
      setPrefersWorkingVersion(newView === 'current')
    },
    showRevision: setViewedRevision,
    showLatest: () => setViewedRevision(null),
    /** Shows the newest version, for example after it was generated. */
    reset() {
      setPrefersWorkingVersion(false)
      setViewedRevision(null)
    },
  }
  if (viewedRevision === null) {
    const version = view === 'candidate' ? candidate : current
    return { ...sharedValues, version, isLoading: false, error: null }
  }
  const { data, loading, error } = earlierMockup
  // Of an earlier revision, only its newest version can be displayed.
  const version = data?.candidate ?? data?.current ?? null
  return { ...sharedValues, version, isLoading: loading, error }
}
