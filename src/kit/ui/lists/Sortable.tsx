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
import { useLayer } from '../layers/useLayer.ts'
import { PromptKeyboard, PromptPointer } from './promptSensors.ts'
import { dropPlace, findDropPlace, leadToSibling } from './sorting.ts'
import './drag-order.css'
import './sortable.css'

export interface SortDrop {
  id: UniqueIdentifier
  /** The record whose place it takes. */
  over: UniqueIdentifier
  /**
   * False if that record is in another list of the same area. Tell the user that the record can't
   * be moved there.
   */
  isSibling: boolean
}

interface SortAreaProps {
  onDrop: (drop: SortDrop) => void
  children: ReactNode
}

/**
 * Lets users sort records with the mouse, by touch or with the arrow keys. Put one area around a
 * list or a whole tree, a `SortLevel` around each list, and call `useSorted` in each record.
 */
export function SortArea({ onDrop, children }: SortAreaProps) {
  const sensors = useSensors(useSensor(PromptPointer, POINTER), useSensor(PromptKeyboard, KEYBOARD))
  const [isDragging, setDragging] = useState(false)
  const [speaker] = useState(createSpeaker)
  // Escape cancels the drag, and doesn't close the panel.
  useLayer(isDragging, () => {})
  const drop = (event: DragEndEvent) => {
    setDragging(false)
    const { active } = event
    const over = dropPlace(event)
    const isSibling = over !== undefined && levelOf(active) === levelOf(over)
    speaker.putDown(isSibling ? over : undefined)
    if (over && over.id !== active.id) onDrop({ id: active.id, over: over.id, isSibling })
  }
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={findDropPlace}
      accessibility={speaker}
      onDragStart={() => setDragging(true)}
      onDragCancel={() => setDragging(false)}
      onDragEnd={drop}
    >
      {children}
    </DndContext>
  )
}

interface SortLevelProps {
  /** In the order in which the records are rendered. */
  ids: readonly UniqueIdentifier[]
  children: ReactNode
}

/** A list within a `SortArea`. */
export function SortLevel({ ids, children }: SortLevelProps) {
  const [known, setKnown] = useState(ids)
  // A new array with the same ids would re-render every record.
  const steady = sameJsonContent(known, ids) ? known : ids
  if (steady !== known) setKnown(steady)
  return (
    <SortableContext items={steady as UniqueIdentifier[]} strategy={verticalListSortingStrategy}>
      {children}
    </SortableContext>
  )
}

interface SortedOptions {
  /** Name of the record, for screen readers while it is being moved. */
  name: string
  disabled?: boolean
}

/**
 * For a record of a `SortLevel`:
 * `<li {...sorted.box}><SortHandle sorted={sorted} name={title} />…</li>`.
 * On phones, a menu item can have the same `grip`.
 */
export function useSorted(id: UniqueIdentifier, { name, disabled = false }: SortedOptions) {
  const { setNodeRef, transform, transition, isDragging, attributes, listeners } = useSortable({
    id,
    disabled,
    data: { name },
    transition: prefersReducedMotion() ? null : MOTION,
  })
  const style: CSSProperties = { transform: CSS.Translate.toString(transform), transition }
  return {
    isDragging,
    box: { ref: setNodeRef, style, 'data-qv-dragged': isDragging || undefined },
    /** Props for a button that starts a drag. */
    grip: {
      ...listeners,
      'data-qv-grip': '',
      'aria-describedby': attributes['aria-describedby'],
    },
  }
}

export type Sorted = ReturnType<typeof useSorted>

interface SortHandleProps {
  sorted: Sorted
  label: string
  title?: string
}

/** Only the handle starts a drag, so that all other controls of the record still work. */
export const SortHandle = ({ sorted, label, title }: SortHandleProps) => (
  <IconButton
    {...sorted.grip}
    className="qv-sort-handle"
    icon={<GripVertical aria-hidden="true" />}
    label={label}
    title={title}
  />
)

const POINTER = { activationConstraint: { distance: 8 } }
const KEYBOARD = { coordinateGetter: leadToSibling }
const MOTION = { duration: 220, easing: 'ease' }

interface Placed {
  data: { current?: Record<string, unknown> | undefined }
}

const levelOf = ({ data }: Placed) =>
  (data.current?.sortable as { containerId?: UniqueIdentifier } | undefined)?.containerId

const nameOf = ({ data }: Placed) => (data.current as { name?: string } | undefined)?.name ?? 'It'

function placeOf({ data }: Placed): string {
  const { index = 0, items = [] } = (data.current?.sortable ?? {}) as {
    index?: number
    items?: unknown[]
  }
  return `place ${index + 1} of ${items.length}`
}

/**
 * Announces the position of a dragged record. The final position comes from the area, because the
 * library doesn't provide it.
 */
function createSpeaker() {
  let taken: Placed | undefined
  const announcements: Announcements = {
    onDragStart: ({ active }) => `${nameOf(active)} is picked up, at ${placeOf(active)}.`,
    onDragOver: ({ active, over }) =>
      over ? `${nameOf(active)} is over ${placeOf(over)}.` : undefined,
    onDragEnd: ({ active }) =>
      taken
        ? `${nameOf(active)} is put down at ${placeOf(taken)}.`
        : `${nameOf(active)} is back where it was.`,
    onDragCancel: ({ active }) => `${nameOf(active)} is back where it was.`,
  }
  return {
    announcements,
    screenReaderInstructions: {
      draggable:
        'Press Space to pick it up, use the arrow keys to move it, then press Space again to drop it or Escape to cancel.',
    },
    putDown(place: Placed | undefined) {
      taken = place
    },
  }
}
