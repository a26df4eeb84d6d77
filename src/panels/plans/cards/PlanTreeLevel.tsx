import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import { LoadMoreAtListEnd, SortableSiblings } from '../../../kit/ui/index.ts'
import type { PlanNode } from '../treeRecords.ts'
import { PlanEntryCard } from './PlanEntryCard.tsx'
import './cards.css'

interface LevelProps {
  nodes: readonly PlanNode[]
  /** Whether the user can't change the order, because the entries are sorted by time, as in a log. */
  isOrderFixed?: boolean
  label?: string
}

/**
 * Lists the entries on one level of a plan. The card of each entry contains the entries nested
 * inside it.
 */
export function PlanTreeLevel({ nodes, isOrderFixed = false, label }: LevelProps) {
  const renderedNodes = useIncrementallyRenderedList(nodes, 'entries')
  return (
    <SortableSiblings ids={renderedNodes.items.map(({ id }) => id)}>
      <ul className="qv-plan-level" aria-label={label}>
        {renderedNodes.items.map((node) => (
          <PlanEntryCard key={node.id} node={node} isOrderFixed={isOrderFixed} />
        ))}
      </ul>
      <LoadMoreAtListEnd list={renderedNodes} />
    </SortableSiblings>
  )
}
