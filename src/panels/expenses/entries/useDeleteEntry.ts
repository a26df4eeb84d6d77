import { useRef } from 'react'
import { useStableCallback, type Action, type Selection } from '../../../kit/data/index.ts'
import { confirmAction, useIsPhone, useToast } from '../../../kit/ui/index.ts'
import {
  deleteEntry,
  ENTRY_DELETED,
  getVendorOrCategory,
  MAX_ENTRIES,
  type ExpenseEntry,
} from '../expenses.ts'
import type { ExpenseData } from '../useExpenseData.ts'
import { freezeHeightWhileHovering } from './freezeHeightWhileHovering.ts'

interface DeletionOptions {
  expenseData: ExpenseData
  selection: Selection<number>
  action: Action
}

/** Returns a function that deletes an entry, and the refs for the list and the area above it. */
export function useDeleteEntry({ expenseData, selection, action }: DeletionOptions) {
  const { entries, summary, reloadEntriesAndFailedData } = expenseData
  const isPhone = useIsPhone()
  const announce = useToast('screen-reader')
  const areaAboveListRef = useRef<HTMLDivElement>(null)
  const listRef = useRef<HTMLUListElement>(null)

  async function deleteAndUpdateList({ id }: ExpenseEntry) {
    await deleteEntry(id)
    selection.remove([id])
    // The totals reload at the same time, but the list doesn't wait for them.
    const totalsReload = summary.reload()
    // The service returns at most 200 entries. If the list is full, there may be more, so reload it
    // to fill the place of the deleted entry.
    if (entries.data?.length === MAX_ENTRIES) await reloadEntriesAndFailedData()
    entries.setData((current) => current.filter((entry) => entry.id !== id))
    announce(ENTRY_DELETED)
    await totalsReload
  }

  return {
    areaAboveListRef,
    listRef,
    confirmAndDelete: useStableCallback((entry: ExpenseEntry) => {
      if (isPhone && !confirmAction('Delete this entry?')) return
      if (areaAboveListRef.current && listRef.current)
        freezeHeightWhileHovering(areaAboveListRef.current, listRef.current)
      void action.run(`delete ${entry.id}`, getVendorOrCategory(entry), () =>
        deleteAndUpdateList(entry),
      )
    }),
  }
}
