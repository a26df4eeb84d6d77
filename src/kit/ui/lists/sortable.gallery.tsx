/*
 * Shows a tree of two levels whose order is changed by dragging. One `DragSortArea` surrounds both
 * levels, so a single drop handler serves parts and steps, while each list has its own
 * `SortableSiblings`. The handler tries the move in every list, and `moveItem` leaves those alone
 * that don't contain both records.
 */
import { useState } from 'react'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { Menu } from '../layers/Menu.tsx'
import { PlainList } from './PlainList.tsx'
import { List, Row } from './Row.tsx'
import {
  DragSortArea,
  SortHandle,
  SortableSiblings,
  useSortableRecord,
  type SortDrop,
} from './Sortable.tsx'
import { useToast } from '../../data/useToast.ts'

/**
 * Names and steps serve as ids within one drag area, so a text may occur only once in the whole
 * tree.
 */
const TREE = [
  { name: 'Before the storm', steps: ['Tarps into both vans', 'Check the harnesses', 'Call list'] },
  { name: 'After it', steps: ['Photograph the damage', 'Call the insurers'] },
]

function SortableRowExample({ name }: { name: string }) {
  // The id has to be the same string that the surrounding `SortableSiblings` lists in `ids`.
  const sorted = useSortableRecord(name, { name })
  return (
    <Row
      {...sorted.itemProps}
      startContent={<SortHandle sorted={sorted} label={`Drag ${name} to reorder`} />}
      title={name}
      actions={
        <Menu
          label={`Options for ${name}`}
          shouldClose={sorted.isDragging}
          items={[
            {
              label: 'Drag to reorder',
              dragHandleProps: sorted.dragHandleProps,
              // Choosing the item does nothing; the drag starts through `dragHandleProps`.
              onSelect: () => {},
            },
          ]}
        />
      }
    />
  )
}

function NestedSortableExample({ name, steps }: (typeof TREE)[number]) {
  // `itemProps` go on the `<li>` that also contains the steps, so they move along with their part.
  const sorted = useSortableRecord(name, { name })
  return (
    <li {...sorted.itemProps}>
      <SortHandle sorted={sorted} label={`Drag ${name} to reorder`} />
      {name}
      <SortableSiblings ids={steps}>
        <List aria-label={name}>
          {steps.map((step) => (
            <SortableRowExample key={step} name={step} />
          ))}
        </List>
      </SortableSiblings>
    </li>
  )
}

/** Returns the items with one of them moved to the index of another. */
function moveItem<Item>(items: readonly Item[], from: number, to: number): Item[] {
  // Moving index 0 to 2 in a, b, c first leaves b, c and then gives b, c, a. An index of -1 would
  // cut off the last item here, but that result is then discarded for a plain copy.
  const rest = items.toSpliced(from, 1)
  return from < 0 || to < 0 ? [...items] : rest.toSpliced(to, 0, ...items.slice(from, from + 1))
}

export default {
  title: 'An order made by hand',
  examples: {
    'A tree': () => {
      const [parts, setParts] = useState(TREE)
      const toast = useToast()
      const handleDrop = ({ id, targetId: over, isSibling }: SortDrop) => {
        // Returns before any state is set, so a refused drop leaves the tree as it was.
        if (!isSibling) return toast('Only within its own list.', 'error')
        const names = parts.map(({ name }) => name)
        const getItemIndex = (list: string[], wanted: unknown) => list.indexOf(String(wanted))
        // Dropping `Call list` on `Tarps into both vans` gives -1 twice among the names, so the
        // parts stay. In the first part it moves from 2 to 0; the steps of the second are only
        // copied.
        setParts(
          moveItem(parts, getItemIndex(names, id), getItemIndex(names, over)).map((part) => ({
            ...part,
            steps: moveItem(
              part.steps,
              getItemIndex(part.steps, id),
              getItemIndex(part.steps, over),
            ),
          })),
        )
      }
      return (
        <>
          <DragSortArea onDrop={handleDrop}>
            <SortableSiblings ids={parts.map(({ name }) => name)}>
              <PlainList aria-label="Storm season">
                {parts.map((part) => (
                  <NestedSortableExample key={part.name} {...part} />
                ))}
              </PlainList>
            </SortableSiblings>
          </DragSortArea>
        </>
      )
    },
  },
} satisfies GalleryEntry
