import { memo } from 'react'
import { RecordActions, Row, type RecordAction } from '../../../kit/ui/index.ts'
import {
  formatShortDate,
  formatUsd,
  getEntryTitle,
  getVendorOrCategory,
  isExpense,
  type ExpenseEntry,
} from '../expenses.ts'

interface EntryRowProps {
  entry: ExpenseEntry
  isSelected: boolean
  isDeleting: boolean
  onToggle: (id: number) => void
  onEdit: (entry: ExpenseEntry) => void
  onDelete: (entry: ExpenseEntry) => void
}

/** Memoized, so that selecting one of up to 200 entries only re-renders its own row. */
export const EntryRow = memo(function EntryRow(props: EntryRowProps) {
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

export const createEditAction = (
  entry: ExpenseEntry,
  onEdit: EntryRowProps['onEdit'],
): RecordAction => ({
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
