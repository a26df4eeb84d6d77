import { useState } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import { loadMockupRevision, type Mockup } from './mockups.ts'

/** `current` is the working version of the mockup, `candidate` the proposed one. */
export type MockupVersionName = 'current' | 'candidate'

export type DisplayedMockup = ReturnType<typeof useDisplayedMockup>

/**
 * Returns what the preview of a mockup shows, and functions that change it. The preview shows the
 * working or the proposed version, or an earlier revision that the user has opened.
 */
export function useDisplayedMockup(id: number, mockup: Mockup) {
  const [preferredVersion, setPreferredVersion] = useState<MockupVersionName>('candidate')
  const [openedRevision, setOpenedRevision] = useState<number | null>(null)
  const revisionMockup = useLoad(
    ['mockup version', id, openedRevision],
    (signal) => loadMockupRevision(id, openedRevision ?? 0, signal),
    { enabled: openedRevision !== null },
  )
  const versionName = getAvailableVersion(mockup, preferredVersion)
  // Of an opened revision, only its newest version can be displayed.
  const pageOfOpenedRevision =
    revisionMockup.data?.candidate ?? revisionMockup.data?.current ?? null

  function showVersion(newVersion: MockupVersionName) {
    setOpenedRevision(null)
    setPreferredVersion(newVersion)
  }

  return {
    /** While a revision is open, this is the version that `closeRevision` returns to. */
    versionName,
    /** Number of the revision that the user has opened, or null. */
    openedRevision,
    /** Null while it is loading. */
    page: openedRevision === null ? mockup[versionName] : pageOfOpenedRevision,
    isLoading: revisionMockup.loading,
    error: revisionMockup.error,
    showVersion,
    /** Shows the proposed version if there is one, for example after it was generated. */
    showProposedVersion: () => showVersion('candidate'),
    openRevision: setOpenedRevision,
    closeRevision: () => setOpenedRevision(null),
  }
}

function getAvailableVersion(
  { current, candidate }: Mockup,
  preferredVersion: MockupVersionName,
): MockupVersionName {
  if (current && candidate) return preferredVersion
  return candidate ? 'candidate' : 'current'
}
