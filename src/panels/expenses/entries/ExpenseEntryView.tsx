import { reloadAndFindItem, type Selection } from '../../../kit/data/index.ts'
import { SavedOutOfViewMessage, useToast } from '../../../kit/ui/index.ts'
import { isDayInPeriod, type Period } from '../../../lib/period.ts'
import {
  DASHBOARD_ENTRIES,
  ENTRY_DELETED,
  type EntryDraft,
  type ExpenseEntry,
} from '../expenses.ts'
import type { ExpenseData } from '../useExpenseData.ts'
import { AddExpenseEntryForm } from './AddExpenseEntryForm.tsx'
import { EditExpenseEntryForm } from './EditExpenseEntryForm.tsx'
import type { NewEntryFormState } from './useNewEntryFormState.ts'

interface ExpenseEntryViewProps {
  /** The entry to edit, or null to add new ones. */
  entry: ExpenseEntry | null
  newEntryForm: NewEntryFormState
  expenseData: ExpenseData
  /** The period that the dashboard shows. */
  period: Period
  selection: Selection<number>
  onShowMonthOfDay: (day: string) => void
  onShowAllEntries: () => void
  onReturnToDashboard: () => void
}

/** Adds or edits expenses and income, and then updates the list and totals of the panel. */
export function ExpenseEntryView(props: ExpenseEntryViewProps) {
  const { entry, newEntryForm, expenseData, period, selection } = props
  const { onShowMonthOfDay, onShowAllEntries, onReturnToDashboard } = props
  const { entries, categories, reloadTotalsAndEntries } = expenseData
  const toast = useToast()
  const announce = useToast('screen-reader')

  /**
   * If the saved entry isn't visible on the dashboard, the message links to it. Otherwise, only
   * screen readers announce that it was saved.
   */
  async function reloadAndShowSavedMessage({ transaction_date: day }: EntryDraft) {
    await reloadTotalsAndEntries()
    // `entries.data` is still that of the last render. The entry is already saved, so a failed
    // reload must not look like a failed save.
    const latestEntries = await entries.waitForData().catch(() => [])
    if (!isDayInPeriod(period, day))
      toast(<SavedOutOfViewMessage day={day} onShow={() => onShowMonthOfDay(day)} />)
    else if (isOlderThanDashboardEntries(day, latestEntries))
      toast(<SavedOutOfViewMessage day={day} onShow={onShowAllEntries} />)
    else announce('Entry saved.')
  }

  async function handleDeleted(id: number) {
    selection.remove([id])
    entries.setData((current) => current.filter((each) => each.id !== id))
    onReturnToDashboard()
    await reloadTotalsAndEntries()
    announce(ENTRY_DELETED)
  }

  if (!entry)
    return (
      <AddExpenseEntryForm
        keptForm={newEntryForm.keptForm}
        initialValues={newEntryForm.initialValues}
        categories={categories}
        startNextEntry={newEntryForm.startNextEntry}
        onChanged={reloadAndShowSavedMessage}
        onClose={onReturnToDashboard}
      />
    )
  return (
    <EditExpenseEntryForm
      entry={entry}
      reloadEntry={(id) => reloadAndFindItem(entries, (all) => all.find((each) => each.id === id))}
      categories={categories}
      onClose={onReturnToDashboard}
      onChanged={reloadAndShowSavedMessage}
      onDeleted={handleDeleted}
    />
  )
}

/** Returns whether `day` is before all entries of the dashboard, which only shows the newest. */
function isOlderThanDashboardEntries(day: string, entries: readonly ExpenseEntry[]): boolean {
  const lastVisibleEntry = entries[DASHBOARD_ENTRIES - 1]
  return lastVisibleEntry !== undefined && lastVisibleEntry.transaction_date > day
}
