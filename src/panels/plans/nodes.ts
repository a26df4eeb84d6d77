import { toTextOrEmpty } from '../../lib/read.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { isTextEntryType } from './kinds.ts'
import type { PlanEntries } from './entryRecords.ts'
import type { PlanNode } from './treeRecords.ts'

export type Tree = readonly PlanNode[]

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
  const idPairs = flattenPlanTree(tree).flatMap(({ projected_item_id: itemId, id }) =>
    itemId === null ? [] : [[itemId, id] as const],
  )
  return Object.fromEntries(idPairs)
}

/**
 * Counts the entries inside a node at any depth, and the components and supplies of the node and
 * these entries.
 */
export function countNodeContents(node: PlanNode) {
  const descendants = flattenPlanTree(node.children)
  const all = [node, ...descendants]
  return {
    descendants: descendants.length,
    components: all.reduce((sum, { components }) => sum + components.length, 0),
    supplies: all.reduce((sum, { supplies }) => sum + supplies.length, 0),
  }
}

/**
 * Returns a warning for the dialog that deletes an entry, such as "It also removes 5 nested
 * entries. ". Returns an empty string if there are none.
 */
export function getNestedEntriesWarning(node: PlanNode): string {
  const { descendants } = countNodeContents(node)
  return descendants > 0
    ? `It also removes ${formatCountWithNoun(descendants, 'nested entry', 'nested entries')}. `
    : ''
}

/** Returns the title of an entry or section. Notes can consist of text alone, which is then used. */
export const getPlanNodeName = ({ title, body }: PlanNode): string => title || body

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
export const changeTreeOfEntries = (
  entries: PlanEntries,
  change: (tree: PlanNode[]) => PlanNode[],
): PlanEntries =>
  entries.view
    ? { ...entries, view: { ...entries.view, tree: change(entries.view.tree) } }
    : entries
