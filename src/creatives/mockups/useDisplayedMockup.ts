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
export function useDisplayedMockup(id: number, mockup: Mockup) {
  const [preferredView, setPreferredView] = useState<MockupView>('candidate')
  const [viewedRevision, setViewedRevision] = useState<number | null>(null)
  const earlierMockup = useLoad(
    ['mockup version', id, viewedRevision],
    (signal) => loadMockupRevision(id, viewedRevision ?? 0, signal),
    { enabled: viewedRevision !== null },
  )
  const view = getAvailableView(mockup, preferredView)
  // Of an earlier revision, only its newest version can be displayed.
  const earlierVersion = earlierMockup.data?.candidate ?? earlierMockup.data?.current ?? null

  function showView(newView: MockupView) {
    setViewedRevision(null)
    setPreferredView(newView)
  }

  return {
    /** While an earlier revision is displayed, `showLatest` returns to this view. */
    view,
    /** The earlier revision that is displayed. Null for the latest one. */
    viewedRevision,
    /** The displayed version. Null while it is loading. */
    version: viewedRevision === null ? mockup[view] : earlierVersion,
    isLoading: earlierMockup.loading,
    error: earlierMockup.error,
    showView,
    showRevision: setViewedRevision,
    showLatest: () => setViewedRevision(null),
    /** Shows the proposed version if there is one, for example after it was generated. */
    showNewest: () => showView('candidate'),
  }
}

function getAvailableView({ current, candidate }: Mockup, preferredView: MockupView): MockupView {
  if (current && candidate) return preferredView
  return candidate ? 'candidate' : 'current'
}
