import {
  DndContext,
  useSensor,
  useSensors,
  type Announcements,
  type DragEndEvent,
  type UniqueIdentifier,
} from '@dnd-kit/core'
import { SortableContext, useSortable, verticalListSortingStrategy } from '@dnd-kit/sortable'
import { CSS } from '@dnd-kit/utilities'
import { GripVertical } from 'lucide-react'
import { useState, type CSSProperties, type ReactNode } from 'react'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { prefersReducedMotion } from '../../motion/index.ts'
import { IconButton } from '../controls/IconButton.tsx'
import { useEscapeHandler } from '../layers/useEscapeHandler.ts'
import { ImmediateKeyboardSensor, ImmediatePointerSensor } from './immediateSensors.ts'
import { getDropTarget, detectCollisions, getSiblingCoordinates } from './sorting.ts'
import './drag-order.css'
import './sortable.css'

export interface SortDrop {
  id: UniqueIdentifier
  /**
   * The id of the record onto which the dragged record was dropped. The dragged record takes its
   * position.
   */
  targetId: UniqueIdentifier
  /**
   * Whether the target is in the same list as the dragged record. If not, tell the user that the
   * record can't be moved there.
   */
  isSibling: boolean
}

interface DragSortAreaProps {
  onDrop: (drop: SortDrop) => void
  children: ReactNode
}

/**
 * Lets users sort records with the mouse, by touch or with the arrow keys. Put one `DragSortArea`
 * around a list or a whole tree, a `SortableSiblings` around each list, and call
 * `useSortableRecord` in each record.
 */
export function DragSortArea({ onDrop, children }: DragSortAreaProps) {
  const sensors = useSensors(
    useSensor(ImmediatePointerSensor, POINTER),
    useSensor(ImmediateKeyboardSensor, KEYBOARD),
  )
  const [isDragging, setDragging] = useState(false)
  const [announcer] = useState(createDragAnnouncer)
  // While a record is being dragged, Escape cancels the drag instead of closing the panel.
  useEscapeHandler(isDragging, () => {})
  const handleDragEnd = (event: DragEndEvent) => {
    setDragging(false)
    const { active } = event
    const target = getDropTarget(event)
    const isSibling =
      target !== undefined && getSortableListId(active) === getSortableListId(target)
    // Screen readers announce this position.
    announcer.setDropTarget(isSibling ? target : undefined)
    if (target && target.id !== active.id) onDrop({ id: active.id, targetId: target.id, isSibling })
  }
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={detectCollisions}
      accessibility={announcer}
      onDragStart={() => setDragging(true)}
      onDragCancel={() => setDragging(false)}
      onDragEnd={handleDragEnd}
    >
      {children}
    </DndContext>
  )
}

interface SortableSiblingsProps {
  /** The ids of the records, in the order in which they are rendered. */
  ids: readonly UniqueIdentifier[]
  children: ReactNode
}

/** One list of sortable records within a `DragSortArea`. */
export function SortableSiblings({ ids, children }: SortableSiblingsProps) {
  const [stableIds, setStableIds] = useState(ids)
  // Keep the previous array if the ids are the same, because a new one would re-render every
  // record.
  const nextIds = sameJsonContent(stableIds, ids) ? stableIds : ids
  if (nextIds !== stableIds) setStableIds(nextIds)
  return (
    <SortableContext items={nextIds as UniqueIdentifier[]} strategy={verticalListSortingStrategy}>
      {children}
    </SortableContext>
  )
}

interface SortedOptions {
  /** Name of the record, which screen readers announce while it is being moved. */
  name: string
  disabled?: boolean
}

/**
 * Makes a record of a `SortableSiblings` sortable:
 * `<li {...sorted.itemProps}><SortHandle sorted={sorted} label="Move job" />…</li>`.
 * On phones, a menu item with `dragHandleProps` can serve as the handle, too.
 */
export function useSortableRecord(id: UniqueIdentifier, { name, disabled = false }: SortedOptions) {
  const { setNodeRef, transform, transition, isDragging, attributes, listeners } = useSortable({
    id,
    disabled,
    data: { name },
    transition: prefersReducedMotion() ? null : MOTION,
  })
  const style: CSSProperties = { transform: CSS.Translate.toString(transform), transition }
  return {
    isDragging,
    itemProps: { ref: setNodeRef, style, 'data-qv-dragged': isDragging || undefined },
    /** Props for a button that starts a drag. */
    dragHandleProps: {
      ...listeners,
      'data-qv-grip': '',
      'aria-describedby': attributes['aria-describedby'],
    },
  }
}

export type SortableRecord = ReturnType<typeof useSortableRecord>

interface SortHandleProps {
  sorted: SortableRecord
  label: string
  title?: string
}

/**
 * The button by which a record is dragged. Only this button starts a drag, so that all other
 * controls of the record still work.
 */
export const SortHandle = ({ sorted, label, title }: SortHandleProps) => (
  <IconButton
    {...sorted.dragHandleProps}
    className="qv-sort-handle"
    icon={<GripVertical aria-hidden="true" />}
    label={label}
    title={title}
  />
)

const POINTER = { activationConstraint: { distance: 8 } }
const KEYBOARD = { coordinateGetter: getSiblingCoordinates }
const MOTION = { duration: 220, easing: 'ease' }

interface SortableItem {
  data: { current?: Record<string, unknown> | undefined }
}

const getSortableListId = ({ data }: SortableItem) =>
  (data.current?.sortable as { containerId?: UniqueIdentifier } | undefined)?.containerId

const getSortableItemName = ({ data }: SortableItem) =>
  (data.current as { name?: string } | undefined)?.name ?? 'It'

function describeListPosition({ data }: SortableItem): string {
  const { index = 0, items = [] } = (data.current?.sortable ?? {}) as {
    index?: number
    items?: unknown[]
  }
  return `position ${index + 1} of ${items.length}`
}

/**
 * Creates the screen reader announcements for the position of a dragged record. `DragSortArea` sets
 * the final position, because the drag-and-drop library doesn't provide it.
 */
function createDragAnnouncer() {
  let dropTarget: SortableItem | undefined
  const announcements: Announcements = {
    onDragStart: ({ active }) =>
      `${getSortableItemName(active)} was picked up from ${describeListPosition(active)}.`,
    onDragOver: ({ active, over }) =>
      over ? `${getSortableItemName(active)} is over ${describeListPosition(over)}.` : undefined,
    onDragEnd: ({ active }) =>
      dropTarget
        ? `${getSortableItemName(active)} was dropped at ${describeListPosition(dropTarget)}.`
        : `${getSortableItemName(active)} is back where it was.`,
    onDragCancel: ({ active }) => `${getSortableItemName(active)} is back where it was.`,
  }
  return {
    announcements,
    screenReaderInstructions: {
      draggable:
        'Press Space to pick up this item, use the arrow keys to move it, then press Space again to drop it or Escape to cancel.',
    },
    setDropTarget(target: SortableItem | undefined) {
      dropTarget = target
    },
  }
}
