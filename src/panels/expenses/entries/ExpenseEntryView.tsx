import type { KeptForm } from '../../../kit/context/index.ts'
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
import { AddExpenseEntryForm, EditExpenseEntryForm } from './EntryForms.tsx'
import type { NewEntryDefaults } from './useNewEntryDefaults.ts'

interface ExpenseEntryViewProps {
  /** The entry to edit, or null to add new ones. */
  entry: ExpenseEntry | null
  newEntry: NewEntryDefaults
  /** Keeps the input for a new entry while the user looks at another view. */
  keptNewEntryForm: KeptForm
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
  const { entry, newEntry, keptNewEntryForm, expenseData, period, selection } = props
  const { onShowMonthOfDay, onShowAllEntries, onReturnToDashboard } = props
  const { entries, categories, reloadTotalsAndEntries } = expenseData
  const toast = useToast()
  const announce = useToast('screen-reader')

  /** The dashboard only shows the newest entries. Returns whether all of them are newer than `day`. */
  async function isOlderThanDashboardEntries(day: string) {
    // The entry is already saved, so a failed reload must not look like a failed save.
    const latestEntries = await entries.waitForData().catch(() => [])
    const lastVisibleEntry = latestEntries[DASHBOARD_ENTRIES - 1]
    return lastVisibleEntry !== undefined && lastVisibleEntry.transaction_date > day
  }

  /** If the saved entry isn't visible on the dashboard, the message links to it. */
  async function reloadAndShowSavedMessage({ transaction_date: day }: EntryDraft) {
    await reloadTotalsAndEntries()
    const isOlder = await isOlderThanDashboardEntries(day)
    if (!isDayInPeriod(period, day))
      toast(<SavedOutOfViewMessage day={day} onShow={() => onShowMonthOfDay(day)} />)
    else if (isOlder) toast(<SavedOutOfViewMessage day={day} onShow={onShowAllEntries} />)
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
        keptForm={keptNewEntryForm}
        initialValues={newEntry.initialValues}
        categories={categories}
        getNextInitialValues={newEntry.rememberAndGetNext}
        onChanged={reloadAndShowSavedMessage}
        onClose={onReturnToDashboard}
      />
    )
  return (
    <EditExpenseEntryForm
      entry={entry}
      readEntry={(id) => reloadAndFindItem(entries, (all) => all.find((each) => each.id === id))}
      categories={categories}
      onClose={onReturnToDashboard}
      onChanged={reloadAndShowSavedMessage}
      onDeleted={handleDeleted}
    />
  )
}
