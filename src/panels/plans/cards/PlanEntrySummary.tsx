import { formatCountWithNoun, titleCaseKey } from '../../../lib/text.ts'
import { countNodeContents } from '../nodes.ts'
import type { PlanNode } from '../records.ts'

/** Shows the type of an entry, and how many entries, components and supplies it contains. */
export function PlanEntrySummary({ node }: { node: PlanNode }) {
  const { children, components, supplies } = countNodeContents(node)
  const isSection = node.kind === 'section'
  const type = node.entry_type_label || titleCaseKey(node.role)
  const counts = [
    (isSection || children > 0) && formatCountWithNoun(node.children.length, 'entry', 'entries'),
    components > 0 && formatCountWithNoun(components, 'component'),
    supplies > 0 && formatCountWithNoun(supplies, 'supply', 'supplies'),
  ]
  // Tasks don't need to show their type, because they have a checkbox.
  const shouldShowType = node.kind !== 'note' && node.entry_type !== 'task'
  const kind = isSection ? `${node.entry_type_label || 'Item'} section` : shouldShowType && type
  const facts = [kind, ...counts].filter(Boolean)
  return facts.length > 0 && <small>{facts.join(' · ')}</small>
}
