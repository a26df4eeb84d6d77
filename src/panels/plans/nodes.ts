import { parseNumber } from '../../lib/numbers.ts'
import { toTextOrEmpty } from '../../lib/read.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { formatDate, formatDateTime } from '../../lib/time.ts'
import { isTextEntryType } from './kinds.ts'
import type { PlanEntries, PlanNode } from './records.ts'

type Tree = readonly PlanNode[]

/**
 * Returns all entries and sections of a plan in a flat list. Each one is followed by those nested
 * inside it.
 */
export const flattenPlanTree = (tree: Tree): PlanNode[] =>
  tree.flatMap((node) => [node, ...flattenPlanTree(node.children)])

export const findPlanNode = (tree: Tree, id: string): PlanNode | null =>
  flattenPlanTree(tree).find((node) => node.id === id) ?? null

/**
 * Returns what is directly inside an entry or section of a plan. Returns the top level if the id is
 * null, and an empty list if the id doesn't exist.
 */
export const planLevelChildren = (tree: Tree, parentId: string | null): Tree =>
  parentId === null ? tree : (findPlanNode(tree, parentId)?.children ?? [])

export const collectDescendantIds = (node: PlanNode): Set<string> =>
  new Set(flattenPlanTree(node.children).map(({ id }) => id))

export function getNodeIdsByItemId(tree: Tree): Record<number, string> {
  const projected = flattenPlanTree(tree).flatMap(({ projected_item_id: item, id }) =>
    item === null ? [] : [[item, id] as const],
  )
  return Object.fromEntries(projected)
}

/**
 * Counts the entries inside a node at any depth, and the components and supplies of the node and
 * these entries.
 */
export function countNodeContents(node: PlanNode) {
  const descendants = flattenPlanTree(node.children)
  const all = [node, ...descendants]
  return {
    children: descendants.length,
    components: all.reduce((sum, { components }) => sum + components.length, 0),
    supplies: all.reduce((sum, { supplies }) => sum + supplies.length, 0),
  }
}

/**
 * Returns a warning for the dialog that deletes an entry, such as "It also removes 5 nested
 * entries. ". Returns an empty string if there are none.
 */
export function getNestedEntriesWarning(node: PlanNode): string {
  const { children } = countNodeContents(node)
  return children > 0
    ? `It also removes ${formatCountWithNoun(children, 'nested entry', 'nested entries')}. `
    : ''
}

/**
 * Returns the plan's tree with the nodes of one level in the order of `ids`. Nodes that aren't in
 * `ids` come last.
 */
export function reorderPlanSiblings(
  tree: Tree,
  parentId: string | null,
  ids: readonly string[],
): PlanNode[] {
  if (parentId === null) return sortItemsByIdOrder(tree, ids)
  return tree.map((node) => {
    if (node.id === parentId) return { ...node, children: sortItemsByIdOrder(node.children, ids) }
    if (node.children.length === 0) return node
    return { ...node, children: reorderPlanSiblings(node.children, parentId, ids) }
  })
}

export function sortItemsByIdOrder<Item extends { id: string | number }>(
  items: readonly Item[],
  ids: readonly Item['id'][],
): Item[] {
  const getSortPosition = ({ id }: Item) => (ids.includes(id) ? ids.indexOf(id) : ids.length)
  return items.toSorted((a, b) => getSortPosition(a) - getSortPosition(b))
}

/**
 * Returns the new order of the ids after the user has dragged one entry onto another. Returns null
 * if the order stays the same.
 */
export function getIdOrderAfterDrop<Id>(
  ids: readonly Id[],
  draggedId: Id,
  targetId: Id,
): Id[] | null {
  const [from, to] = [ids.indexOf(draggedId), ids.indexOf(targetId)]
  if (from < 0 || to < 0 || from === to) return null
  return ids.toSpliced(from, 1).toSpliced(to, 0, draggedId)
}

/**
 * Returns the text of an entry. It's stored either as the notes or as the body, depending on the
 * type of the entry. If the expected one is empty, returns the other.
 */
export function getPlanEntryText({ kind, entry_type, body, fields }: PlanNode): string {
  const notes = toTextOrEmpty(fields['notes'])
  return kind === 'note' || isTextEntryType(entry_type) ? body || notes : notes || body
}

/**
 * Returns the plan's tree with one node changed, at any depth. Nodes that aren't affected stay the
 * same objects, so that they don't re-render.
 */
export const changeNodeInTree = (tree: Tree, id: string, change: Partial<PlanNode>): PlanNode[] =>
  tree.map((node) => {
    if (node.id === id) return { ...node, ...change }
    const children = changeNodeInTree(node.children, id, change)
    return children.some((child, index) => child !== node.children[index])
      ? { ...node, children }
      : node
  })

/** Changes the tree of a plan's loaded entries. */
export const updateTree = (
  entries: PlanEntries,
  change: (tree: PlanNode[]) => PlanNode[],
): PlanEntries =>
  entries.view
    ? { ...entries, view: { ...entries.view, tree: change(entries.view.tree) } }
    : entries

const POSITION = /^a(\d{6})$/
const MAX_POSITION = 999_999

const formatPositionKey = (index: number, width = 6) => `a${String(index).padStart(width, '0')}`

export const positionKeyForIndex = (index: number): string => formatPositionKey(index + 1)

export interface Renumbered {
  id: string
  parent_id: string | null
  position: string
}

/**
 * Returns the sort key for a node that is placed at the end of a level. If the keys of the other
 * nodes are too high or have another format, also returns new keys for these nodes.
 */
export function nextPlannerPosition(level: Tree, excludedId?: string) {
  const siblings = level.filter(({ id }) => id !== excludedId)
  // Treat keys with another format as too high, so that they are replaced.
  const positions = siblings.map(({ position }) => Number(POSITION.exec(position)?.[1] ?? Infinity))
  const highest = Math.max(0, ...positions)
  if (highest < MAX_POSITION) return { position: formatPositionKey(highest + 1), renumbered: [] }
  const width = Math.max(6, String(siblings.length + 1).length)
  const renumbered: Renumbered[] = siblings.map(({ id, parent_id }, index) => ({
    id,
    parent_id,
    position: formatPositionKey(index + 1, width),
  }))
  return { position: formatPositionKey(siblings.length + 1, width), renumbered }
}

/** Returns the total of the added and subtracted amounts in a log for each unit. */
export function sumLogValuesByUnit(entries: Tree): Map<string, number> {
  const totals = new Map<string, number>()
  for (const { log } of entries) {
    const amount = log && log.mode !== 'measurement' ? parseNonNegativeNumber(log.value) : null
    if (!log || amount === null) continue
    const unit = log.unit.trim()
    const newUnitTotal = (totals.get(unit) ?? 0) + (log.mode === 'subtract' ? -amount : amount)
    // Round the sum to avoid results such as 0.1 + 0.2 = 0.30000000000000004.
    totals.set(unit, Math.round(newUnitTotal * 1000) / 1000)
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
  const all = flattenPlanTree(tree)
  const seen = new Set<string>()
  let parent = all.find(({ id }) => id === node.parent_id)
  while (parent && !seen.has(parent.id)) {
    if (parent.entry_type === 'log') return parent.id
    seen.add(parent.id)
    const { parent_id: next } = parent
    parent = all.find(({ id }) => id === next)
  }
  return node.parent_id ?? ''
}

/** Formats a date, such as "Mar 8, 2026". Text that isn't a date stays unchanged. */
export const formatPlanDate = (date: string): string => formatDate(date) || date

/** Formats a time, such as "Mar 8, 9:05 AM". */
export const formatPlanDateTime = (time: string): string =>
  formatDateTime(time, { year: false }) || time

interface Scheduled {
  weekday: string
  item_date: string
  item_time: string
}

/** Returns when an entry is due, such as "Friday · Mar 8, 2026 · 6:00 PM". */
export const formatEntrySchedule = ({ weekday, item_date, item_time }: Scheduled): string =>
  [weekday, formatPlanDate(item_date), item_time].filter(Boolean).join(' · ')
