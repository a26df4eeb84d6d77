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
 * Finds where a dragged record would go: to the closest record of its own list, including
 * everything that is rendered inside of that. Another list only counts outside of its own.
 */
export const findDropPlace: CollisionDetection = (drag) => {
  const { active, collisionRect, droppableRects, droppableContainers, pointerCoordinates } = drag
  const own = siblingsOf(active.id, droppableContainers)
  if (!pointerCoordinates)
    return nearest(own, (id) =>
      Math.abs(restingTop(id, active.id, own, collisionRect, droppableRects) - collisionRect.top),
    )
  const { x, y } = pointerCoordinates
  const apart = (id: UniqueIdentifier) => distance(y, droppableRects.get(id))
  const found = nearest(own, apart)
  const rects = own.flatMap(({ id }) => droppableRects.get(id) ?? [])
  const isWithin =
    y >= Math.min(...rects.map(({ top }) => top)) &&
    y <= Math.max(...rects.map(({ bottom }) => bottom))
  if (isWithin) return found
  const moved = own.find(({ id }) => id === active.id)?.node.current
  const elsewhere = droppableContainers.filter(({ id, node }) => {
    const rect = droppableRects.get(id)
    const isHit = rect && y >= rect.top && y <= rect.bottom && x >= rect.left && x <= rect.right
    return (
      isHit && !own.some((sibling) => sibling.id === id) && !node.current?.contains(moved ?? null)
    )
  })
  return elsewhere.length > 0 ? nearest(elsewhere, apart) : found
}

/** Returns the record at the drop position. The library's `over` is updated a moment later. */
export const dropPlace = ({
  collisions,
}: {
  collisions: Collision[] | null
}): DroppableContainer | undefined =>
  collisions?.[0]?.data?.['droppableContainer'] as DroppableContainer | undefined

/** The arrow keys move a record from one place in its list to the next. */
export const leadToSibling: KeyboardCoordinateGetter = (event, { active, context }) => {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.code]
  const { collisionRect, droppableRects, droppableContainers } = context
  if (!step || !collisionRect) return undefined
  event.preventDefault()
  const own = siblingsOf(active, droppableContainers.getEnabled())
  const at = own.findIndex(({ id }) => id === (dropPlace(context)?.id ?? active))
  const next = own[at + step]
  if (!next) return undefined
  const y = restingTop(next.id, active, own, collisionRect, droppableRects)
  return { x: collisionRect.left, y }
}

/** Returns the records of the same list, in order. */
function siblingsOf(active: UniqueIdentifier, all: readonly DroppableContainer[]) {
  const level = placeIn(all.find(({ id }) => id === active))?.containerId
  return all
    .filter((container) => placeIn(container)?.containerId === level)
    .toSorted((a, b) => (placeIn(a)?.index ?? 0) - (placeIn(b)?.index ?? 0))
}

const placeIn = (container: DroppableContainer | undefined) =>
  container?.data.current?.sortable as { containerId: UniqueIdentifier; index: number } | undefined

/** Returns the dragged record's top in another place. The records that it has passed move up. */
function restingTop(
  id: UniqueIdentifier,
  active: UniqueIdentifier,
  own: readonly DroppableContainer[],
  { height }: ClientRect,
  rects: Rects,
): number {
  const rect = rects.get(id)
  if (!rect) return Infinity
  const placeOf = (wanted: UniqueIdentifier) => own.findIndex((other) => other.id === wanted)
  return placeOf(id) > placeOf(active) ? rect.bottom - height : rect.top
}

const distance = (y: number, rect: ClientRect | undefined) =>
  rect ? Math.max(rect.top - y, y - rect.bottom, 0) : Infinity

function nearest(all: readonly DroppableContainer[], apart: (id: UniqueIdentifier) => number) {
  return all
    .map((droppableContainer) => ({
      id: droppableContainer.id,
      data: { droppableContainer, value: apart(droppableContainer.id) },
    }))
    .toSorted((a, b) => a.data.value - b.data.value)
}
