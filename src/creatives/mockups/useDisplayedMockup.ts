import { useState } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import { loadMockupRevision, type Mockup } from './mockups.ts'

/** `current` is the accepted version of the mockup, `candidate` the proposed one. */
export type MockupView = 'current' | 'candidate'

export type DisplayedMockup = ReturnType<typeof useDisplayedMockup>

/** Returns which version of a mockup the preview shows, and functions that show another one. */
export function useDisplayedMockup(id: number, { current, candidate }: Mockup) {
  // Null shows the newest version. This stays the same while the user looks at an earlier revision,
  // so that "Back to latest" returns to the same version.
  const [selectedView, setSelectedView] = useState<MockupView | null>(null)
  const [viewedRevision, setViewedRevision] = useState<number | null>(null)
  const newestView: MockupView = candidate ? 'candidate' : 'current'
  const view = selectedView === 'current' && current ? 'current' : newestView
  const earlierMockup = useLoad(
    ['mockup version', id, viewedRevision],
    (signal) => loadMockupRevision(id, viewedRevision ?? 0, signal),
    { enabled: viewedRevision !== null },
  )
  const actions = {
    showView(newView: MockupView) {
      setViewedRevision(null)
      setSelectedView(newView)
    },
    showRevision: setViewedRevision,
    /** Leaves the earlier revision and returns to the version that was displayed before. */
    showLatest: () => setViewedRevision(null),
    /** Shows the newest version, for example after it was generated. */
    reset() {
      setSelectedView(null)
      setViewedRevision(null)
    },
  }
  if (viewedRevision === null) {
    const version = view === 'candidate' ? candidate : current
    return { ...actions, view, viewedRevision, version, isLoading: false, error: null }
  }
  const { data, loading, error } = earlierMockup
  // Of an earlier revision, only its newest version can be displayed.
  const version = data?.candidate ?? data?.current ?? null
  return { ...actions, view, viewedRevision, version, isLoading: loading, error }
}
