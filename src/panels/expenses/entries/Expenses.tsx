import { memo, useState } from 'react'
import {
  useStableCallback,
  type Action,
  type Loaded,
  type Selection,
} from '../../../kit/data/index.ts'
import {
  Button,
  EmptyState,
  ErrorNotices,
  HintText,
  List,
  ListStatusMessages,
  SecondarySections,
  RecordActions,
  type RecordAction,
  Row,
  Section,
  SelectionBar,
  ToolWelcome,
} from '../../../kit/ui/index.ts'
import type { Period } from '../../../lib/period.ts'
import {
  DASHBOARD_ENTRIES,
  formatUsd,
  isExpense,
  getVendorOrCategory,
  formatShortDate,
  getEntryTitle,
  type ExpenseEntry,
} from '../expenses.ts'
import { WELCOME } from '../intro.ts'
import { ExportAndShareSection } from '../share/ExportAndShareSection.tsx'
import { SpendingOverview, Totals } from '../summary/Summary.tsx'
import { SubmitExpensesDialog } from '../team/SubmitExpensesDialog.tsx'
import { canSubmitEntries } from '../team/team.ts'
import type { ExpenseData } from '../useExpenseData.ts'
import { useDeleteEntry } from './useDeleteEntry.ts'

interface ExpensesProps {
  period: Period
  expenseData: ExpenseData
  selection: Selection<number>
  action: Action
  /** True if the panel lists all entries, without the totals and charts above them. */
  isEntriesView: boolean
  /** The "Export & share" section opens each time this number increases. */
  shareClickCount: number
  onShare: () => void
  onAdd: () => void
  onShowAll: () => void
  onEdit: (entry: ExpenseEntry) => void
  onSubmitted: (message: string) => void
  onOpenEmailSettings: () => void
}

const MAX_REVIEWS = 5
const INCOME_SELECTED = 'Select expense rows only. Income cannot be submitted.'

/** Lists the entries of a period below their totals. */
export function Expenses(props: ExpensesProps) {
  const { period, expenseData, selection, action, isEntriesView, onAdd } = props
  const { access, summary } = expenseData
  const [isSubmitting, setSubmitting] = useState(false)
  const handleEdit = useStableCallback(props.onEdit)
  const deletion = useDeleteEntry({ expenseData, selection, action })

  const entriesLoad = getEntriesToShow(expenseData, isEntriesView)
  const allEntries = entriesLoad.data ?? []
  const visibleEntries = isEntriesView ? allEntries : allEntries.slice(0, DASHBOARD_ENTRIES)
  // While another period is loading, entries of the previous one can still be selected.
  const selectedIds = entriesLoad.data ? selection.ids : []
  const canSubmitSelection = canSubmitEntries(allEntries, selectedIds)
  const hasSelectedIncome = selectedIds.length > 0 && !canSubmitSelection

  if (!isEntriesView && summary.data?.has_records === false && allEntries.length === 0)
    return (
      <ToolWelcome
        content={WELCOME}
        actions={[
          { label: 'Add an expense', onClick: onAdd },
          { label: 'Set up e-receipts', onClick: props.onOpenEmailSettings },
        ]}
      />
    )

  return (
    <>
      {!isEntriesView && (
        <>
          {!entriesLoad.error && <ErrorNotices loadState={summary} />}
          <div ref={deletion.areaAboveListRef}>
            <SecondarySections>
              {summary.data && <Totals totals={summary.data} />}
              {summary.data && <SpendingOverview totals={summary.data} />}
              <EntriesToReview entries={allEntries} onEdit={handleEdit} />
            </SecondarySections>
          </div>
        </>
      )}
      <ListStatusMessages
        loadState={entriesLoad}
        actionRunner={action}
        count={visibleEntries.length}
        empty={
          <EmptyState
            icon="money"
            title="No entries yet."
            text="Add one above or tell Quorvin what you spent!"
          />
        }
      >
        <SelectionBar
          selection={selection}
          visibleIds={visibleEntries.map(({ id }) => id)}
          allLabel="Select displayed"
        >
          {access.data?.can_submit && (
            <Button
              size="small"
              tone="primary"
              disabled={!canSubmitSelection}
              title={hasSelectedIncome ? INCOME_SELECTED : undefined}
              onClick={() => setSubmitting(true)}
            >
              Submit to Finance
            </Button>
          )}
          <Button size="small" onClick={props.onShare}>
            Export
          </Button>
        </SelectionBar>
        {access.data?.can_submit && hasSelectedIncome && (
          <HintText role="status">{INCOME_SELECTED}</HintText>
        )}
        <List ref={deletion.listRef} aria-label="Entries">
          {visibleEntries.map((entry) => (
            <EntryRow
              key={entry.id}
              entry={entry}
              isSelected={selection.has(entry.id)}
              isDeleting={action.isBusy(`delete ${entry.id}`)}
              onToggle={selection.toggle}
              onEdit={handleEdit}
              onDelete={deletion.confirmAndDelete}
            />
          ))}
        </List>
        {!isEntriesView && allEntries.length > DASHBOARD_ENTRIES && (
          <Button tone="quiet" onClick={props.onShowAll}>
            View all {allEntries.length}
          </Button>
        )}
        <ExportAndShareSection
          key={`${period.start} ${period.end}`}
          period={period}
          selectedIds={selectedIds}
          openSignal={props.shareClickCount}
        />
      </ListStatusMessages>
      {isSubmitting && (
        <SubmitExpensesDialog
          ids={selectedIds}
          onClose={() => setSubmitting(false)}
          onSubmitted={props.onSubmitted}
        />
      )}
    </>
  )
}

/**
 * Returns the entries as the list shows them. On the dashboard, they only appear once the totals
 * above them have loaded. Otherwise, these would push down an entry just as the user clicks it.
 */
function getEntriesToShow(
  expenseData: ExpenseData,
  isEntriesView: boolean,
): Loaded<ExpenseEntry[]> {
  const { entries, summary, reloadEntriesAndFailedData } = expenseData
  const isWaitingForTotals = !isEntriesView && !summary.settled
  return {
    ...entries,
    ...(isWaitingForTotals && { data: undefined, error: null }),
    // The list shows one error for all failed requests, so "Try again" repeats them all.
    reload: reloadEntriesAndFailedData,
  }
}

interface EntriesToReviewProps {
  entries: readonly ExpenseEntry[]
  onEdit: (entry: ExpenseEntry) => void
}

/** Lists the entries whose data the user should check. */
function EntriesToReview({ entries, onEdit }: EntriesToReviewProps) {
  const entriesToReview = entries.filter(({ needs_review }) => needs_review)
  if (entriesToReview.length === 0) return null
  return (
    <Section
      title={`Needs review · ${entriesToReview.length}`}
      isCollapsedOnPhone
      toolGroup="expense"
    >
      <section className="qv-expense-review" aria-label="Needs Review">
        <h3>Needs Review ({entriesToReview.length})</h3>
        <List>
          {entriesToReview.slice(0, MAX_REVIEWS).map((entry) => (
            <Row
              key={entry.id}
              title={entry.vendor || entry.description || 'Unknown'}
              note={`${formatShortDate(entry.transaction_date)} · ${entry.category}`}
              endContent={formatUsd(entry.amount)}
              actions={
                <RecordActions
                  name={getVendorOrCategory(entry)}
                  actions={[createEditAction(entry, onEdit)]}
                />
              }
            />
          ))}
        </List>
      </section>
    </Section>
  )
}

interface EntryRowProps {
  entry: ExpenseEntry
  isSelected: boolean
  isDeleting: boolean
  onToggle: (id: number) => void
  onEdit: (entry: ExpenseEntry) => void
  onDelete: (entry: ExpenseEntry) => void
}

/** Memoized, so that selecting one of up to 200 entries only re-renders its own row. */
const EntryRow = memo(function EntryRow(props: EntryRowProps) {
  const { entry, isSelected, isDeleting, onToggle, onEdit, onDelete } = props
  return (
    <Row
      data-qv-record={`expense ${entry.id}`}
      startContent={
        <input
          type="checkbox"
          aria-label={`Select ${getVendorOrCategory(entry)}, ${formatShortDate(entry.transaction_date)}, ${formatUsd(entry.amount)}`}
          checked={isSelected}
          onChange={() => onToggle(entry.id)}
        />
      }
      title={getEntryTitle(entry)}
      note={getExpenseDetailsText(entry)}
      endContent={<SignedAmount entry={entry} />}
      actions={
        <RecordActions
          name={getVendorOrCategory(entry)}
          actions={[
            createEditAction(entry, onEdit),
            {
              icon: 'delete',
              label: `Delete ${getVendorOrCategory(entry)}`,
              title: 'Delete',
              tone: 'danger',
              busy: isDeleting,
              onSelect: () => onDelete(entry),
            },
          ]}
        />
      }
    />
  )
})

const createEditAction = (entry: ExpenseEntry, onEdit: EntryRowProps['onEdit']): RecordAction => ({
  icon: 'edit',
  label: `Edit ${getVendorOrCategory(entry)}`,
  title: 'Edit',
  onSelect: () => onEdit(entry),
})

const SignedAmount = ({ entry }: { entry: ExpenseEntry }) => (
  <span className="qv-expense-amount" data-tone={isExpense(entry) ? undefined : 'success'}>
    {isExpense(entry) ? '−' : '+'}
    {formatUsd(entry.amount)}
  </span>
)

const getExpenseDetailsText = ({ transaction_date, category, project_tag, source }: ExpenseEntry) =>
  [
    formatShortDate(transaction_date),
    category,
    project_tag && `#${project_tag}`,
    source && source !== 'manual' && `via ${source}`,
  ]
    .filter(Boolean)
    .join(' · ')
