/*
 * Renders one entry or section of a plan as a list item, and its nested entries by recursion: the
 * card passes its children to a PlanTreeLevel, which renders a card for each of them. The card
 * creates the state that its parts share, namely the drag state, the action runner and the
 * completed flag, and hands it down to the leading controls, the text and the action menu.
 * Sections fold their children away behind a button, while the children of other entries are shown
 * directly.
 */
import { ChevronRight } from 'lucide-react'
import { memo, useState, type ReactNode } from 'react'
import { useActionRunner, type Action } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  ErrorNotices,
  IconButton,
  SortHandle,
  useIsPhone,
  useSortableRecord,
  type SortableRecord,
} from '../../../kit/ui/index.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { ResourceList } from '../attachments/ResourceList.tsx'
import { formatEntrySchedule } from '../dates.ts'
import { isCompletedEntryStatus } from '../kinds.ts'
import { getChildrenInDisplayOrder, sumLogValuesByUnit } from '../logs.ts'
import { getPlanEntryText, getPlanNodeName } from '../nodes.ts'
import type { LogReading, PlanNode } from '../treeRecords.ts'
import { ComponentRow } from './ComponentRow.tsx'
import { useCardContext } from './context.ts'
import { PlanEntryActions } from './PlanEntryActions.tsx'
import { PlanEntrySummary } from './PlanEntrySummary.tsx'
import { PlanTreeLevel } from './PlanTreeLevel.tsx'
import { SupplyChips } from './SupplyChips.tsx'

interface PlanEntryCardProps {
  /**
   * The card is memoized and compares its props by identity, so a changed entry has to arrive as a
   * new object. If a node were modified in place, the card would keep showing the old data.
   */
  node: PlanNode
  /** Whether the user can't drag the entry, because its log is sorted by time. */
  isOrderFixed: boolean
}

/** An entry or section of a plan, with everything that is nested inside it. */
export const PlanEntryCard = memo(function PlanEntryCard(props: PlanEntryCardProps) {
  const { node, isOrderFixed } = props
  const { title, kind, children } = node
  const { actions, isEditable, resources } = useCardContext()
  const canDrag = isEditable && !isOrderFixed
  // Hooks must run on each render, so this is called even for entries that can't be dragged, and
  // is switched off with the disabled option. The child components get null instead of this state
  // in that case, which hides their drag controls.
  const dragState = useSortableRecord(node.id, {
    name: getPlanNodeName(node),
    disabled: !canDrag,
  })
  // The checkbox and the action menu share this runner with the ErrorNotices below the row, so a
  // failure in either of them is shown at the entry it belongs to.
  const actionRunner = useActionRunner()
  // Sections start collapsed, and the state is lost when the card unmounts. For entries that
  // aren't sections it has no effect.
  const [isOpen, setOpen] = useState(false)
  const isSection = kind === 'section'
  // Both conditions matter: an entry that can't be checked isn't crossed out, even if its status
  // counts as completed.
  const isDone = node.capabilities.checkable && isCompletedEntryStatus(node.status)
  // This is false if there are no children, so that a section falls back to its “empty” text and
  // other entries render nothing. The order is fixed only for the direct children of a log; the
  // levels below them decide by the type of their own parent.
  const childEntries = children.length > 0 && (
    <PlanTreeLevel
      nodes={getChildrenInDisplayOrder(node)}
      isOrderFixed={node.entry_type === 'log'}
      label={`In ${title}`}
    />
  )
  return (
    <li
      {...dragState.itemProps}
      data-qv-record={`plan entry ${node.id}`}
      data-kind={kind}
      className="qv-plan-node"
    >
      <div className="qv-plan-node-row">
        <EntryLeadingControls
          node={node}
          isDone={isDone}
          dragState={canDrag ? dragState : null}
          actionRunner={actionRunner}
          expandButton={
            isSection && (
              <IconButton
                className="qv-plan-fold"
                icon={<ChevronRight aria-hidden="true" />}
                label={`${isOpen ? 'Collapse' : 'Expand'} ${title}`}
                aria-expanded={isOpen}
                onClick={() => setOpen(!isOpen)}
              />
            )
          }
        />
        <EntryText node={node} isDone={isDone} />
        {isEditable && (
          <PlanEntryActions
            node={node}
            dragState={canDrag ? dragState : null}
            actionRunner={actionRunner}
            onAdd={() => {
              // Expand the section, so that the new entry will be visible.
              setOpen(true)
              actions.addEntryInNode(node)
            }}
          />
        )}
      </div>
      <ErrorNotices actionRunner={actionRunner} />
      <ResourceList resources={resources[node.id]} />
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
  /**
   * Computed once in the card, so that the checkbox here and the crossed-out title in EntryText
   * agree.
   */
  isDone: boolean
  /** State for dragging the entry to another position, or null if it can't be dragged. */
  dragState: SortableRecord | null
  actionRunner: Action
  /** Button that expands and collapses a section. */
  expandButton: ReactNode
}

/** Controls in front of the title: the drag handle, the expand button, and the checkbox. */
function EntryLeadingControls(props: LeadingControlsProps) {
  const { node, isDone, dragState, actionRunner, expandButton } = props
  // If the plan can't be edited, the checkbox is still rendered but disabled, so the status
  // remains visible.
  const { actions, isEditable } = useCardContext()
  const isPhone = useIsPhone()
  const { title } = node
  return (
    <span className="qv-plan-lead">
      {dragState && !isPhone && (
        <SortHandle
          sorted={dragState}
          label={`Drag ${getPlanNodeName(node)} to reorder`}
          title="Drag to reorder within this section"
        />
      )}
      {expandButton}
      {node.capabilities.checkable && (
        <input
          type="checkbox"
          checked={isDone}
          aria-label={`${isDone ? 'Reopen' : 'Mark complete'} ${title}`}
          title={isDone ? 'Mark pending' : 'Mark complete'}
          // The assistant knows the checkbox by this name. It looks like code, but it's a fixed text.
          data-panel-field="isCompletedEntryStatus(node.status)"
          disabled={!isEditable}
          onChange={() =>
            void actionRunner.run('toggle status', title, () => actions.toggleNodeStatus(node))
          }
        />
      )}
    </span>
  )
}

/** The title of an entry, and below it when it's due, its text, and the values of a log. */
function EntryText({ node, isDone }: { node: PlanNode; isDone: boolean }) {
  const { title, kind, log } = node
  const schedule = formatEntrySchedule(node)
  const body = getPlanEntryText(node)
  // A note can consist of text alone, without a title.
  const isTitleVisible = title !== '' || kind !== 'note'
  // Only logs get totals, one line per unit, because values in different units can't be added up.
  // The trim below removes the trailing space that an empty unit would leave.
  const logTotals = node.entry_type === 'log' ? [...sumLogValuesByUnit(node.children)] : []
  return (
    <div className="qv-plan-node-copy">
      <div className="qv-plan-node-title">
        {kind === 'section' ? (
          <h4>{title}</h4>
        ) : (
          isTitleVisible && <span className={isDone ? 'qv-plan-done' : undefined}>{title}</span>
        )}
        <PlanEntrySummary node={node} />
      </div>
      {schedule && <p className="qv-plan-when">{schedule}</p>}
      {body && <p className="qv-plan-body">{body}</p>}
      {log && <p className="qv-plan-reading">{formatLogReading(log)}</p>}
      {logTotals.map(([unit, total]) => (
        <p key={unit} className="qv-plan-reading">
          {`Net change: ${total} ${unit}`.trim()}
        </p>
      ))}
    </div>
  )
}

/**
 * Prefixes by the mode of a reading: a measurement is an absolute value and has no sign, while the
 * other modes are changes.
 */
const SIGNS = { measurement: '', add: '+', subtract: '−' }

/**
 * A subtract reading of 2 with the unit “lb” becomes “−2 lb” after the time, and just “−2” if the
 * unit is empty. If the time can't be formatted, the raw recorded_at is shown, and if that is
 * empty too, it's dropped along with the separator.
 */
const formatLogReading = ({ recorded_at, mode, value, unit }: LogReading): string =>
  [formatDateTime(recorded_at) || recorded_at, `${SIGNS[mode]}${value} ${unit}`.trim()]
    .filter(Boolean)
    .join(' · ')
