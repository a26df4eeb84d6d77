import { useState } from 'react'
import { useLoad } from '../../../../kit/data/index.ts'
import { loadEmailCleanup, loadMailboxCleanups, type CleanupDetail } from './cleanup.ts'

export type SelectedCleanup = ReturnType<typeof useSelectedCleanup>

/**
 * Loads the cleanups of an inbox, and one page of the selected cleanup's groups. Until the user
 * selects another one, this is the first cleanup of the list.
 */
export function useSelectedCleanup(inboxUuid: string) {
  const cleanups = useLoad(['cleanups', inboxUuid], (signal) =>
    loadMailboxCleanups(inboxUuid, signal),
  )
  const [chosenId, setChosenId] = useState<number | null>(null)
  const selectedId = chosenId ?? cleanups.data?.[0]?.id ?? null
  const [page, setPage] = useState(0)
  /** The last loaded cleanup. While another one is loading, this is still the previous one. */
  const lastDetail = useLoad(
    ['cleanup', selectedId, page],
    (signal) => loadEmailCleanup(selectedId ?? 0, page, signal),
    { enabled: selectedId !== null, keepPreviousData: true },
  )
  const selectedCleanup = lastDetail.data?.run.id === selectedId ? lastDetail.data : undefined

  const selectCleanup = (id: number | null) => {
    setChosenId(id)
    setPage(0)
  }
  return {
    cleanups,
    selectedId,
    selectCleanup,
    page,
    setPage,
    /** The selected cleanup with a page of its groups. */
    detail: { ...lastDetail, data: selectedCleanup },
    /** Shows the new state of a cleanup after a request that has started or changed it. */
    showUpdatedCleanup(updatedCleanup: CleanupDetail) {
      const { id } = updatedCleanup.run
      // The response contains the first page of the groups. If this page is already displayed,
      // replace it. Otherwise, `selectCleanup` loads it.
      const isFirstPageDisplayed = id === selectedId && page === 0
      if (isFirstPageDisplayed) lastDetail.setData(() => updatedCleanup)
      selectCleanup(id)
    },
  }
}
