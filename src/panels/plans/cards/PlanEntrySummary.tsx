import { formatCountWithNoun, titleCaseKey } from '../../../lib/text.ts'
import { countNodeContents } from '../nodes.ts'
import type { PlanNode } from '../treeRecords.ts'

/** Shows the type of an entry, and how many entries, components and supplies it contains. */
export function PlanEntrySummary({ node }: { node: PlanNode }) {
  const { components, supplies } = countNodeContents(node)
  const childCount = node.children.length
  const facts = [
    getTypeLabel(node),
    (node.kind === 'section' || childCount > 0) &&
      formatCountWithNoun(childCount, 'entry', 'entries'),
    components > 0 && formatCountWithNoun(components, 'component'),
    supplies > 0 && formatCountWithNoun(supplies, 'supply', 'supplies'),
  ].filter(Boolean)
  return facts.length > 0 && <small>{facts.join(' · ')}</small>
}

function getTypeLabel({ kind, entry_type, entry_type_label, role }: PlanNode): string | null {
  if (kind === 'section') return `${entry_type_label || 'Item'} section`
  // Tasks don't need to show their type, because they have a checkbox.
  if (kind === 'note' || entry_type === 'task') return null
  return entry_type_label || titleCaseKey(role)
}
