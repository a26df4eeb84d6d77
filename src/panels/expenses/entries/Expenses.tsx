import { memo, useRef, useState } from 'react'
import {
  useStableCallback,
  type Action,
  type Loaded,
  type Selection,
} from '../../../kit/data/index.ts'
import {
  Button,
  confirmAction,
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
  useIsPhone,
  useToast,
} from '../../../kit/ui/index.ts'
import type { Period } from '../../../lib/period.ts'
import {
  deleteEntry,
  ENTRY_DELETED,
  DASHBOARD_ENTRIES,
  formatUsd,
  MAX_ENTRIES,
  isExpense,
  getVendorOrCategory,
  formatShortDate,
  getEntryTitle,
  type ExpenseEntry,
  type ExpenseSummary,
  type TeamAccess,
} from '../expenses.ts'
import { WELCOME } from '../intro.ts'
import { ExportAndShareSection } from '../share/ExportAndShareSection.tsx'
import { SpendingOverview, Totals } from '../summary/Summary.tsx'
import { SubmitExpensesDialog } from '../team/SubmitExpensesDialog.tsx'
import { canSubmitEntries } from '../team/team.ts'
import { freezeHeightWhileHovering } from './freezeHeightWhileHovering.ts'

interface ExpensesProps {
  period: Period
  entries: Loaded<ExpenseEntry[]>
  summary: Loaded<ExpenseSummary>
  access: TeamAccess | undefined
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
  const { period, summary, access, action, isEntriesView, onAdd, onEdit } = props
  // Show the entries only once the totals above them have loaded. Otherwise, the totals would push
  // down an entry just as the user clicks it.
  const isWaitingForTotals = !isEntriesView && !summary.settled
  const entries = isWaitingForTotals
    ? { ...props.entries, data: undefined, error: null }
    : props.entries
  const [isSubmitting, setSubmitting] = useState(false)
  const isPhone = useIsPhone()
  const announce = useToast('screen-reader')
  const allEntries = entries.data ?? []
  const visibleEntries = isEntriesView ? allEntries : allEntries.slice(0, DASHBOARD_ENTRIES)
  const entriesToReview = allEntries.filter(({ needs_review }) => needs_review)
  // Ignore selected entries that are no longer in the list.
  const selectedIds = props.selection.ids.filter((id) =>
    allEntries.some((entry) => entry.id === id),
  )
  const selection = { ...props.selection, ids: selectedIds }
  const canSubmitSelection = canSubmitEntries(allEntries, selectedIds)
  const hasSelectedIncome = selectedIds.length > 0 && !canSubmitSelection
  const handleEdit = useStableCallback(onEdit)
  const areaAboveList = useRef<HTMLDivElement>(null)
  const list = useRef<HTMLUListElement>(null)
  const handleDelete = useStableCallback((deletedEntry: ExpenseEntry) => {
    const { id } = deletedEntry
    if (isPhone && !confirmAction('Delete this entry?')) return
    if (areaAboveList.current && list.current)
      freezeHeightWhileHovering(areaAboveList.current, list.current)
    void action.run(`delete ${id}`, getVendorOrCategory(deletedEntry), async () => {
      await deleteEntry(id)
      selection.remove([id])
      const totalsReload = summary.reload()
      // The service returns at most 200 entries. If the list is full, there may be more, so reload
      // it to fill the place of the deleted entry.
      if (allEntries.length === MAX_ENTRIES) await entries.reload()
      entries.setData((current) => current.filter((entry) => entry.id !== id))
      announce(ENTRY_DELETED)
      await totalsReload
    })
  })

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
          {!entries.error && <ErrorNotices loadState={summary} />}
          <div ref={areaAboveList}>
            <SecondarySections>
              {summary.data && <Totals totals={summary.data} />}
              {summary.data && <SpendingOverview totals={summary.data} />}
              {entriesToReview.length > 0 && (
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
                              actions={[createEditAction(entry, handleEdit)]}
                            />
                          }
                        />
                      ))}
                    </List>
                  </section>
                </Section>
              )}
            </SecondarySections>
          </div>
        </>
      )}
      <ListStatusMessages
        loadState={entries}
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
          {access?.can_submit && (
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
        {access?.can_submit && hasSelectedIncome && (
          <HintText role="status">{INCOME_SELECTED}</HintText>
        )}
        <List ref={list} aria-label="Entries">
          {visibleEntries.map((entry) => (
            <EntryRow
              key={entry.id}
              entry={entry}
              isSelected={selection.has(entry.id)}
              isDeleting={action.isBusy(`delete ${entry.id}`)}
              onToggle={selection.toggle}
              onEdit={handleEdit}
              onDelete={handleDelete}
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
