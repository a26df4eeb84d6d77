import type { Tree } from './nodes.ts'

// The position of a node in the plan's tree is a sort key, which orders the nodes of one level.

/** Sort keys are texts such as "a000042", which is the 42nd position. */
const POSITION_KEY = /^a(\d{6})$/
const MAX_POSITION = 999_999

const formatPositionKey = (position: number, digits = 6) =>
  `a${String(position).padStart(digits, '0')}`

/** Indexes start at 0, but positions at 1. */
export const positionKeyForIndex = (index: number): string => formatPositionKey(index + 1)

export interface NodePosition {
  id: string
  parent_id: string | null
  /** Sort key of the node. */
  position: string
}

/**
 * Returns the sort key for a node that is placed at the end of a level. If the keys of the other
 * nodes are too high or have another format, also returns new keys for these nodes.
 */
export function nextPlannerPosition(
  level: Tree,
  excludedId?: string,
): { position: string; renumbered: NodePosition[] } {
  const siblings = level.filter(({ id }) => id !== excludedId)
  // Treat keys with another format as too high, so that they are replaced.
  const positions = siblings.map(({ position }) =>
    Number(POSITION_KEY.exec(position)?.[1] ?? Infinity),
  )
  const highest = Math.max(0, ...positions)
  if (highest < MAX_POSITION) return { position: formatPositionKey(highest + 1), renumbered: [] }

  const newCount = siblings.length + 1
  const digits = Math.max(6, String(newCount).length)
  return {
    position: formatPositionKey(newCount, digits),
    renumbered: siblings.map(({ id, parent_id }, index) => ({
      id,
      parent_id,
      position: formatPositionKey(index + 1, digits),
    })),
  }
}
