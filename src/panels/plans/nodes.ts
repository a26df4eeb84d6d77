import { readNumber } from '../../lib/numbers.ts'
import { textOf } from '../../lib/read.ts'
import { formatDay, formatMoment } from '../../lib/time.ts'
import { isWritten } from './kinds.ts'
import type { PlanNode } from './records.ts'

type Tree = readonly PlanNode[]

/** Every node, each before those inside it. */
export const flattenPlanTree = (tree: Tree): PlanNode[] =>
  tree.flatMap((node) => [node, ...flattenPlanTree(node.children)])

export const findPlanNode = (tree: Tree, id: string): PlanNode | null =>
  flattenPlanTree(tree).find((node) => node.id === id) ?? null

/** What stands under a node, or at the top; nothing for a node that isn't there. */
export const planLevelChildren = (tree: Tree, parentId: string | null): Tree =>
  parentId === null ? tree : (findPlanNode(tree, parentId)?.children ?? [])

export const collectDescendantIds = (node: PlanNode): Set<string> =>
  new Set(flattenPlanTree(node.children).map(({ id }) => id))

export function nodeIdsByItem(tree: Tree): Record<number, string> {
  const projected = flattenPlanTree(tree).flatMap(({ projected_item_id: item, id }) =>
    item === null ? [] : [[item, id] as const],
  )
  return Object.fromEntries(projected)
}

/** How much there is in a node: entries at any depth, and what they and it hold. */
export function countNodeContents(node: PlanNode) {
  const inside = flattenPlanTree(node.children)
  const all = [node, ...inside]
  return {
    children: inside.length,
    components: all.reduce((sum, { components }) => sum + components.length, 0),
    supplies: all.reduce((sum, { supplies }) => sum + supplies.length, 0),
  }
}

/** The tree with one level in another order; whoever isn't named comes last. */
export function orderPlanLevel(
  tree: Tree,
  parentId: string | null,
  ids: readonly string[],
): PlanNode[] {
  if (parentId === null) return inOrder(tree, ids)
  return tree.map((node) => {
    if (node.id === parentId) return { ...node, children: inOrder(node.children, ids) }
    if (node.children.length === 0) return node
    return { ...node, children: orderPlanLevel(node.children, parentId, ids) }
  })
}

export function inOrder<Item extends { id: string | number }>(
  items: readonly Item[],
  ids: readonly Item['id'][],
): Item[] {
  const placeOf = ({ id }: Item) => (ids.includes(id) ? ids.indexOf(id) : ids.length)
  return items.toSorted((a, b) => placeOf(a) - placeOf(b))
}

/** The ids of a list after one of them has taken another's place. */
export function idsAfterDrop<Id>(ids: readonly Id[], id: Id, over: Id): Id[] | null {
  const [from, to] = [ids.indexOf(id), ids.indexOf(over)]
  if (from < 0 || to < 0 || from === to) return null
  return ids.toSpliced(from, 1).toSpliced(to, 0, id)
}

/** What is written in an entry: the text that its editor shows comes first. */
export function entryText({ kind, entry_type, body, fields }: PlanNode): string {
  const notes = textOf(fields['notes'])
  return kind === 'note' || isWritten(entry_type) ? body || notes : notes || body
}

/** Changes one node wherever it stands; all others stay the same objects. */
export const changeNode = (tree: Tree, id: string, change: Partial<PlanNode>): PlanNode[] =>
  tree.map((node) => {
    if (node.id === id) return { ...node, ...change }
    const children = changeNode(node.children, id, change)
    return children.some((child, index) => child !== node.children[index])
      ? { ...node, children }
      : node
  })

const POSITION = /^a(\d{6})$/
const LAST = 999_999

const positionKey = (index: number, width = 6) => `a${String(index).padStart(width, '0')}`

export const positionKeyForIndex = (index: number): string => positionKey(index + 1)

export interface Renumbered {
  id: string
  parent_id: string | null
  position: string
}

/**
 * The place after all others of a level. Where their own keys leave none, they get new ones first.
 */
export function nextPlannerPosition(level: Tree, excludedId?: string) {
  const siblings = level.filter(({ id }) => id !== excludedId)
  const places = siblings.map(({ position }) => Number(POSITION.exec(position)?.[1] ?? Infinity))
  const last = Math.max(0, ...places)
  if (last < LAST) return { position: positionKey(last + 1), renumbered: [] }
  const width = Math.max(6, String(siblings.length + 1).length)
  const renumbered: Renumbered[] = siblings.map(({ id, parent_id }, index) => ({
    id,
    parent_id,
    position: positionKey(index + 1, width),
  }))
  return { position: positionKey(siblings.length + 1, width), renumbered }
}

/** What amounts were added and taken away in a log, for each unit. */
export function sumLogValuesByUnit(entries: Tree): Map<string, number> {
  const totals = new Map<string, number>()
  for (const { log } of entries) {
    const amount = log && log.mode !== 'measurement' ? readAmount(log.value) : null
    if (!log || amount === null) continue
    const unit = log.unit.trim()
    const sum = (totals.get(unit) ?? 0) + (log.mode === 'subtract' ? -amount : amount)
    // Else 0.1 and 0.2 make a long tail of digits.
    totals.set(unit, Math.round(sum * 1000) / 1000)
  }
  return totals
}

/** Zero or more; null for what is no such number. */
export function readAmount(typed: string): number | null {
  const amount = readNumber(typed)
  return amount !== null && amount >= 0 ? amount : null
}

/** Readings stand under their log, the newest first. */
export const childrenToShow = (node: PlanNode): Tree =>
  node.entry_type === 'log'
    ? node.children.toReversed().toSorted((a, b) => timeOf(b).localeCompare(timeOf(a)))
    : node.children

const timeOf = ({ log }: PlanNode) => log?.recorded_at ?? ''

/** The log that an entry belongs to, however deep; else what it stands under. */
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

/** "Mar 8, 2026"; what is no date shows as it came. */
export const formatPlanDate = (date: string): string => formatDay(date) || date

/** "Mar 8, 9:05 AM" */
export const formatPlanDateTime = (time: string): string =>
  formatMoment(time, { year: false }) || time

interface Scheduled {
  weekday: string
  item_date: string
  item_time: string
}

/** When an entry is due: "Friday · Mar 8, 2026 · 6:00 PM". */
export const scheduleSummary = ({ weekday, item_date, item_time }: Scheduled): string =>
  [weekday, formatPlanDate(item_date), item_time].filter(Boolean).join(' · ')
