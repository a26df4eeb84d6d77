import { parseNumber } from '../../lib/numbers.ts'
import { flattenPlanTree, type Tree } from './nodes.ts'
import type { PlanNode } from './treeRecords.ts'

/** Returns the total of the added and subtracted amounts in a log for each unit. */
export function sumLogValuesByUnit(entries: readonly PlanNode[]): Map<string, number> {
  const totals = new Map<string, number>()
  for (const { log } of entries) {
    if (!log || log.mode === 'measurement') continue
    const amount = parseNonNegativeNumber(log.value)
    if (amount === null) continue
    const unit = log.unit.trim()
    const total = (totals.get(unit) ?? 0) + (log.mode === 'subtract' ? -amount : amount)
    // Round the total to avoid results such as 0.1 + 0.2 = 0.30000000000000004.
    totals.set(unit, Math.round(total * 1000) / 1000)
  }
  return totals
}

/** Converts the input to a number. Returns null if it isn't a number or is negative. */
export function parseNonNegativeNumber(input: string): number | null {
  const amount = parseNumber(input)
  return amount !== null && amount >= 0 ? amount : null
}

/**
 * Returns the children of a node in display order. The entries of a log are sorted from newest to
 * oldest. If several have the same time, the last one comes first.
 */
export const getChildrenInDisplayOrder = (node: PlanNode): Tree =>
  node.entry_type === 'log'
    ? node.children
        .toReversed()
        .toSorted((a, b) => getLogEntryTime(b).localeCompare(getLogEntryTime(a)))
    : node.children

const getLogEntryTime = ({ log }: PlanNode) => log?.recorded_at ?? ''

/**
 * Returns the id of the closest log that contains the entry, at any depth. If the entry isn't in a
 * log, returns the id of its parent.
 */
export function nearestLogAncestorId(tree: Tree, node: PlanNode): string {
  const allNodes = flattenPlanTree(tree)
  // Prevents an endless loop if the parents form a cycle.
  const visitedIds = new Set<string>()
  let ancestor = allNodes.find(({ id }) => id === node.parent_id)
  while (ancestor && !visitedIds.has(ancestor.id)) {
    if (ancestor.entry_type === 'log') return ancestor.id
    visitedIds.add(ancestor.id)
    const { parent_id: nextId } = ancestor
    ancestor = allNodes.find(({ id }) => id === nextId)
  }
  return node.parent_id ?? ''
}
