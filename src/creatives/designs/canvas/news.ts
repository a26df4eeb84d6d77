/*
 * Compares two snapshots of an open design and words the difference for a screen reader. `newsOf`
 * checks for deletions, then additions, then a changed selection, then a move, and announces only
 * the first that applies.
 */
import { plural } from '../../../lib/text.ts'
import type { DesignElement } from '../../document/records.ts'
import type { OpenDesign } from '../session/createDesignSession.ts'
import { shownPage } from '../session/objects.ts'

type Seen = ReturnType<typeof seenOf>

export const seenOf = (open: OpenDesign) => ({
  page: open.page,
  elements: shownPage(open)?.elements,
  selected: open.selected,
  undone: open.steps?.future.length ?? 0,
})

/**
 * Returns the announcement for screen readers after the selected objects have changed, or after an
 * undo or redo. Null if there is nothing to announce.
 */
export function newsOf(before: Seen, now: Seen): string | null {
  // Objects of two different pages can't be compared by id: all would seem deleted or added.
  if (before.page !== now.page) return null
  const isStep = now.undone !== before.undone
  const gone = onlyIn(before, now, isStep)
  // Undoing an insertion raises `undone` from 0 to 1, so a redo restores the object. A plain
  // deletion leaves the number as it was, so the answer is undo.
  const way = now.undone > before.undone ? 'Redo' : 'Undo'
  if (gone.length > 0)
    return `${namesOf(gone)} deleted. ${way} brings ${gone.length === 1 ? 'it' : 'them'} back.`
  const added = onlyIn(now, before, isStep)
  if (added.length > 0) return `${namesOf(added)} added`

  const known = objectsOf(before)
  const objects = objectsOf(now)
  const [first] = objects
  if (!first) return known.length > 0 ? 'Nothing selected' : null
  if (now.selected !== before.selected) return `${namesOf(objects)} selected`
  // Only the first selected object in page order is compared, so a resize that keeps its `x` and
  // `y` announces nothing.
  const old = known.find(({ id }) => id === first.id)
  const hasMoved = old && (old.x !== first.x || old.y !== first.y)
  return hasMoved ? `${namesOf(objects)} at ${Math.round(first.x)}, ${Math.round(first.y)}` : null
}

const objectsOf = ({ elements = [], selected }: Seen) =>
  elements.filter(({ id }) => selected.includes(id))

/** An undo or redo can also change objects that aren't selected. */
const onlyIn = (one: Seen, { elements: others }: Seen, isStep: boolean) =>
  (isStep ? (one.elements ?? []) : objectsOf(one)).filter(
    ({ id }) => !others?.some((object) => object.id === id),
  )

const namesOf = (objects: readonly DesignElement[]) =>
  objects.length === 1 ? objects[0]!.name : plural(objects.length, 'object')
