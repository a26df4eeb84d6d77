import { useState } from 'react'
import { useLoad } from '../../../../kit/data/index.ts'
import { loadEmailCleanup, loadMailboxCleanups, type CleanupDetail } from './cleanup.ts'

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
  const detail = useLoad(
    ['cleanup', selectedId, page],
    (signal) => loadEmailCleanup(selectedId ?? 0, page, signal),
    { enabled: selectedId !== null, keepOld: true },
  )
  // While another cleanup loads, `detail` still contains the previous one.
  const selectedCleanup = detail.data?.run.id === selectedId ? detail.data : undefined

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
    detail: { ...detail, data: selectedCleanup },
    /** Shows the new state of a cleanup after a request that has started or changed it. */
    showUpdatedCleanup(updatedCleanup: CleanupDetail) {
      const { id } = updatedCleanup.run
      // The response contains the first page of the groups. If this page is displayed, update it
      // immediately. Otherwise, it loads because it is selected now.
      if (id === selectedId && page === 0) detail.change(() => updatedCleanup)
      selectCleanup(id)
    },
  }
}
