import { List, RecordActions, Row, Section } from '../../../kit/ui/index.ts'
import { formatShortDate, formatUsd, getVendorOrCategory, type ExpenseEntry } from '../expenses.ts'
import { createEditAction } from './EntryRow.tsx'

interface EntriesToReviewProps {
  entries: readonly ExpenseEntry[]
  onEdit: (entry: ExpenseEntry) => void
}

const MAX_REVIEWS = 5

/** Lists the entries whose data the user should check. */
export function EntriesToReview({ entries, onEdit }: EntriesToReviewProps) {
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
