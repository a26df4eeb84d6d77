import { useState } from 'react'
import { useLoad } from '../../../../kit/data/index.ts'
import { loadEmailCleanup, loadMailboxCleanups, type CleanupDetail } from './cleanup.ts'

export type CleanupSelection = ReturnType<typeof useCleanupSelection>

/**
 * Loads the cleanups of an inbox, and one page of the selected cleanup's groups. Until the user
 * selects another one, this is the first cleanup of the list.
 */
export function useCleanupSelection(inboxUuid: string) {
  const cleanups = useLoad(['cleanups', inboxUuid], (signal) =>
    loadMailboxCleanups(inboxUuid, signal),
  )
  const [chosenId, setChosenId] = useState<number | null>(null)
  const selectedId = chosenId ?? cleanups.data?.[0]?.id ?? null
  const [page, setPage] = useState(0)
  const detail = useLoad(
    ['cleanup', selectedId, page],
    (signal) => loadEmailCleanup(selectedId ?? 0, page, signal),
    { enabled: selectedId !== null, keepPreviousData: true },
  )
  // `keepPreviousData` is for the groups, which stay visible while the next page is loading. Don't
  // show the previous cleanup while another one is loading.
  const isOtherCleanup = detail.data?.run.id !== selectedId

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
    detail: { ...detail, data: isOtherCleanup ? undefined : detail.data },
    /** Shows the new state of a cleanup after a request that has started or changed it. */
    showUpdatedCleanup(updatedCleanup: CleanupDetail) {
      const { id } = updatedCleanup.run
      // The response contains the first page of the groups. If this page is already displayed,
      // `selectCleanup` doesn't load it again, so replace it here.
      const isFirstPageDisplayed = id === selectedId && page === 0
      if (isFirstPageDisplayed) detail.setData(() => updatedCleanup)
      selectCleanup(id)
    },
  }
}
