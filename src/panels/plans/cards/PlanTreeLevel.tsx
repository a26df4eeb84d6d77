import { ChevronRight } from 'lucide-react'
import { memo, useState, type ReactNode } from 'react'
import {
  useActionRunner,
  useIncrementallyRenderedList,
  type Action,
} from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  ErrorNotices,
  IconButton,
  LoadMoreAtListEnd,
  SortHandle,
  SortableSiblings,
  useIsPhone,
  useSortableRecord,
  type SortableRecord,
} from '../../../kit/ui/index.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { ResourceList } from '../attachments/ResourceList.tsx'
import { isCompletedEntryStatus } from '../kinds.ts'
import {
  getChildrenInDisplayOrder,
  formatEntrySchedule,
  sumLogValuesByUnit,
  getPlanEntryText,
} from '../nodes.ts'
import type { LogReading, PlanNode } from '../records.ts'
import { ComponentRow } from './ComponentRow.tsx'
import { useCards } from './context.ts'
import './cards.css'
import { SupplyChips } from './SupplyChips.tsx'
import { PlanEntryActions } from './PlanEntryActions.tsx'
import { PlanEntrySummary } from './PlanEntrySummary.tsx'

interface LevelProps {
  nodes: readonly PlanNode[]
  /**
   * Whether the entries are sorted by time, as in a log. The user can't change their order then.
   */
  isSorted?: boolean
  label?: string
}

/**
 * Lists the entries on one level of a plan. The card of each entry contains the entries nested
 * inside it.
 */
export function PlanTreeLevel({ nodes, isSorted = false, label }: LevelProps) {
  const renderedNodes = useIncrementallyRenderedList(nodes, 'entries')
  return (
    <SortableSiblings ids={renderedNodes.items.map(({ id }) => id)}>
      <ul className="qv-plan-level" aria-label={label}>
        {renderedNodes.items.map((node) => (
          <NodeCard key={node.id} node={node} isOrderFixed={isSorted} />
        ))}
      </ul>
      <LoadMoreAtListEnd list={renderedNodes} />
    </SortableSiblings>
  )
}

interface NodeCardProps {
  node: PlanNode
  isOrderFixed: boolean
}

const NodeCard = memo(function NodeCard({ node, isOrderFixed }: NodeCardProps) {
  const cards = useCards()
  const canDrag = cards.isEditable && !isOrderFixed
  const sorted = useSortableRecord(node.id, { name: node.title || node.body, disabled: !canDrag })
  const action = useActionRunner()
  const [isOpen, setOpen] = useState(false)
  const { title, kind, children } = node
  const body = getPlanEntryText(node)
  const isSection = kind === 'section'
  const isDone = node.checkable && isCompletedEntryStatus(node.status)
  // A note can consist of text alone, without a title.
  const showsTitle = title !== '' || kind !== 'note'
  const schedule = formatEntrySchedule(node)
  const childEntries = children.length > 0 && (
    <PlanTreeLevel
      nodes={getChildrenInDisplayOrder(node)}
      isSorted={node.entry_type === 'log'}
      label={`In ${title}`}
    />
  )
  return (
    <li
      {...sorted.itemProps}
      data-qv-record={`plan entry ${node.id}`}
      data-kind={kind}
      className="qv-plan-node"
    >
      <div className="qv-plan-node-row">
        <EntryLeadingControls
          node={node}
          isDone={isDone}
          sorted={canDrag ? sorted : null}
          action={action}
        >
          {isSection && (
            <IconButton
              className="qv-plan-fold"
              icon={<ChevronRight aria-hidden="true" />}
              label={`${isOpen ? 'Collapse' : 'Expand'} ${title}`}
              aria-expanded={isOpen}
              onClick={() => setOpen(!isOpen)}
            />
          )}
        </EntryLeadingControls>
        <div className="qv-plan-node-copy">
          <div className="qv-plan-node-title">
            {isSection ? (
              <h4>{title}</h4>
            ) : (
              showsTitle && <span className={isDone ? 'qv-plan-done' : undefined}>{title}</span>
            )}
            <PlanEntrySummary node={node} />
          </div>
          {schedule && <p className="qv-plan-when">{schedule}</p>}
          {body && <p className="qv-plan-body">{body}</p>}
          {node.log && <p className="qv-plan-reading">{formatLogReading(node.log)}</p>}
          {node.entry_type === 'log' &&
            [...sumLogValuesByUnit(children)].map(([unit, total]) => (
              <p key={unit} className="qv-plan-reading">
                {`Net change: ${total} ${unit}`.trim()}
              </p>
            ))}
        </div>
        {cards.isEditable && (
          <PlanEntryActions
            node={node}
            cards={cards}
            sorted={canDrag ? sorted : null}
            action={action}
            onAdd={() => {
              // Expand the section, so that the new entry will be visible.
              setOpen(true)
              cards.actions.addEntryInside(node)
            }}
          />
        )}
      </div>
      <ErrorNotices action={action} />
      <ResourceList resources={cards.resources[node.id]} />
      {!isSection &&
        node.components.map((component) => (
          <ComponentRow key={component.id} node={node} component={component} />
        ))}
      <SupplyChips
        title="Shared supplies"
        supplies={node.supplies.filter(({ component_id }) => !component_id)}
      />
      {isSection ? (
        <AnimatedCollapse open={isOpen}>
          {childEntries || <p className="qv-plan-empty">This section is empty.</p>}
        </AnimatedCollapse>
      ) : (
        childEntries
      )}
    </li>
  )
})

interface LeadingControlsProps {
  node: PlanNode
  isDone: boolean
  /** State for dragging the entry to another position, or null if it can't be dragged. */
  sorted: SortableRecord | null
  action: Action
  children: ReactNode
}

/** Controls in front of the title: the drag handle and the checkbox. */
function EntryLeadingControls({ node, isDone, sorted, action, children }: LeadingControlsProps) {
  const cards = useCards()
  const isPhone = useIsPhone()
  const { title } = node
  return (
    <span className="qv-plan-lead">
      {sorted && !isPhone && (
        <SortHandle
          sorted={sorted}
          label={`Drag ${title || node.body} to reorder`}
          title="Drag to reorder within this section"
        />
      )}
      {children}
      {node.checkable && (
        <input
          type="checkbox"
          checked={isDone}
          aria-label={`${isDone ? 'Reopen' : 'Mark complete'} ${title}`}
          title={isDone ? 'Mark pending' : 'Mark complete'}
          // The assistant knows the checkbox by this name. It looks like code, but it's a fixed text.
          data-panel-field="isCompletedEntryStatus(node.status)"
          disabled={!cards.isEditable}
          onChange={() => void action.run('tick', title, () => cards.actions.toggleStatus(node))}
        />
      )}
    </span>
  )
}

const SIGNS = { measurement: '', add: '+', subtract: '−' }

const formatLogReading = ({ recorded_at, mode, value, unit }: LogReading): string =>
  [formatDateTime(recorded_at) || recorded_at, `${SIGNS[mode]}${value} ${unit}`.trim()]
    .filter(Boolean)
    .join(' · ')
