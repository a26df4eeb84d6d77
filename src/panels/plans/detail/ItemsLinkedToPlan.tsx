/*
 * Shows what is linked to a plan as one short list per group. Groups without items are left out,
 * and without any items the whole section disappears. Until there is data, it shows either nothing
 * or, after an error, a notice with a retry button.
 */
import type { Loaded } from '../../../kit/data/index.ts'
import { HelpTrigger, Notice, Section } from '../../../kit/ui/index.ts'
import { formatPlanDateTime } from '../dates.ts'
import {
  LINKED_GROUPS,
  type LinkedGroup,
  type PlanLinkedAction,
  type PlanLinkedActions,
} from '../linkedRecords.ts'

/**
 * Typed as a full record, so that a group added to `LinkedGroup` doesn't compile until it has a
 * label here.
 */
const LABELS: Record<LinkedGroup, string> = {
  calendar: 'Calendar Events',
  reminders: 'Reminders',
  supplies: 'Supply Items',
  documents: 'Documents',
}

/**
 * Applies to each group separately, not to the section as a whole.
 */
const MAX_VISIBLE = 5

/** Calendar events, reminders, supplies and documents that are linked to a plan. */
export function ItemsLinkedToPlan({ loadState }: { loadState: Loaded<PlanLinkedActions> }) {
  const { data: linkedItems, error, refreshing, reload } = loadState
  if (!linkedItems)
    return (
      error && (
        <Notice tone="error" onRetry={() => void reload()} retrying={refreshing}>
          The linked events, reminders, supplies and documents could not be loaded.
        </Notice>
      )
    )
  // Filtering `LINKED_GROUPS` instead of the keys of the data keeps the groups in a fixed order.
  const groups = LINKED_GROUPS.filter((group) => linkedItems[group].length > 0)
  if (groups.length === 0) return null
  return (
    <Section title="Linked calendar, reminders & files" icon="calendar">
      <div className="qv-plan-linked">
        {groups.map((group) => (
          <LinkedItemsList key={group} label={LABELS[group]} items={linkedItems[group]} />
        ))}
        <HelpTrigger title="Managing linked items">
          Ask Quorvin to add or remove linked items. Removing a link does not delete a document.
        </HelpTrigger>
      </div>
    </Section>
  )
}

interface LinkedItemsListProps {
  label: string
  items: readonly PlanLinkedAction[]
}

/**
 * The heading counts all items, not just the visible ones. With 7 items, it shows (7), then five
 * rows and "+ 2 more". With exactly 5, there is no extra row.
 */
const LinkedItemsList = ({ label, items }: LinkedItemsListProps) => (
  <section>
    <h4>
      {label} ({items.length})
    </h4>
    <ul>
      {items.slice(0, MAX_VISIBLE).map(({ id, status, action_label, fire_at }) => (
        <li key={id} data-status={status}>
          {action_label || 'Linked item'}
          {fire_at && ` — ${formatPlanDateTime(fire_at)}`}
          {status === 'cancelled' && ' (cancelled)'}
          {status === 'completed' && <span className="qv-hidden-text"> (completed)</span>}
        </li>
      ))}
      {items.length > MAX_VISIBLE && <li>+ {items.length - MAX_VISIBLE} more</li>}
    </ul>
  </section>
)
