import type {
  ClientRect,
  Collision,
  CollisionDetection,
  DroppableContainer,
  KeyboardCoordinateGetter,
  UniqueIdentifier,
} from '@dnd-kit/core'

type Rects = ReadonlyMap<UniqueIdentifier, ClientRect>

/**
 * Finds the record whose position the dragged record would take: the closest record of the same
 * list. A record of another list only counts if the pointer is outside of the dragged record's
 * list.
 */
export const detectCollisions: CollisionDetection = (drag) => {
  const { active, collisionRect, droppableRects, droppableContainers, pointerCoordinates } = drag
  const siblings = getSortedSiblings(active.id, droppableContainers)
  if (!pointerCoordinates)
    return sortContainersByDistance(siblings, (id) =>
      Math.abs(
        getDraggedItemTopAfterDrop(id, active.id, siblings, collisionRect, droppableRects) -
          collisionRect.top,
      ),
    )
  const { x, y } = pointerCoordinates
  const getDistanceToRecord = (id: UniqueIdentifier) =>
    getVerticalDistance(y, droppableRects.get(id))
  const nearestSibling = sortContainersByDistance(siblings, getDistanceToRecord)
  const rects = siblings.flatMap(({ id }) => droppableRects.get(id) ?? [])
  const isWithin =
    y >= Math.min(...rects.map(({ top }) => top)) &&
    y <= Math.max(...rects.map(({ bottom }) => bottom))
  if (isWithin) return nearestSibling
  const draggedElement = siblings.find(({ id }) => id === active.id)?.node.current
  const otherTargets = droppableContainers.filter(({ id, node }) => {
    const rect = droppableRects.get(id)
    const isHit = rect && y >= rect.top && y <= rect.bottom && x >= rect.left && x <= rect.right
    return (
      isHit &&
      !siblings.some((sibling) => sibling.id === id) &&
      !node.current?.contains(draggedElement ?? null)
    )
  })
  return otherTargets.length > 0
    ? sortContainersByDistance(otherTargets, getDistanceToRecord)
    : nearestSibling
}

/**
 * Returns the record onto which the dragged record is dropped. The library's own value, `over`, is
 * updated too late for a quick drop.
 */
export const getDropTarget = ({
  collisions,
}: {
  collisions: Collision[] | null
}): DroppableContainer | undefined =>
  collisions?.[0]?.data?.['droppableContainer'] as DroppableContainer | undefined

/**
 * Returns where an arrow key moves the dragged record: to the next or previous position in its own
 * list.
 */
export const getSiblingCoordinates: KeyboardCoordinateGetter = (event, { active, context }) => {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.code]
  const { collisionRect, droppableRects, droppableContainers } = context
  if (!step || !collisionRect) return undefined
  event.preventDefault()
  const siblings = getSortedSiblings(active, droppableContainers.getEnabled())
  const at = siblings.findIndex(({ id }) => id === (getDropTarget(context)?.id ?? active))
  const next = siblings[at + step]
  if (!next) return undefined
  const y = getDraggedItemTopAfterDrop(next.id, active, siblings, collisionRect, droppableRects)
  return { x: collisionRect.left, y }
}

/** Returns all records of the dragged record's list, in order. */
function getSortedSiblings(draggedId: UniqueIdentifier, containers: readonly DroppableContainer[]) {
  const level = getSortableData(containers.find(({ id }) => id === draggedId))?.containerId
  return containers
    .filter((container) => getSortableData(container)?.containerId === level)
    .toSorted((a, b) => (getSortableData(a)?.index ?? 0) - (getSortableData(b)?.index ?? 0))
}

const getSortableData = (container: DroppableContainer | undefined) =>
  container?.data.current?.sortable as { containerId: UniqueIdentifier; index: number } | undefined

/**
 * Returns where the top of the dragged record would be if it took the place of the record
 * `targetId`. If that is further down, the records in between move up.
 */
function getDraggedItemTopAfterDrop(
  targetId: UniqueIdentifier,
  draggedId: UniqueIdentifier,
  siblings: readonly DroppableContainer[],
  { height }: ClientRect,
  rects: Rects,
): number {
  const rect = rects.get(targetId)
  if (!rect) return Infinity
  const getSiblingIndex = (recordId: UniqueIdentifier) =>
    siblings.findIndex((other) => other.id === recordId)
  return getSiblingIndex(targetId) > getSiblingIndex(draggedId) ? rect.bottom - height : rect.top
}

const getVerticalDistance = (y: number, rect: ClientRect | undefined) =>
  rect ? Math.max(rect.top - y, y - rect.bottom, 0) : Infinity

function sortContainersByDistance(
  containers: readonly DroppableContainer[],
  getDistance: (id: UniqueIdentifier) => number,
) {
  return containers
    .map((droppableContainer) => ({
      id: droppableContainer.id,
      data: { droppableContainer, value: getDistance(droppableContainer.id) },
    }))
    .toSorted((a, b) => a.data.value - b.data.value)
}
