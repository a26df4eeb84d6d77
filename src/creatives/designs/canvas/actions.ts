import { uuid } from '../../../lib/ids.ts'
import { LIMITS } from '../../document/limits.ts'
import { copyObjects } from '../../document/pages.ts'
import type { DesignElement, TextElement } from '../../document/records.ts'
import {
  distributeElements,
  type Alignment,
  type Distribution,
} from '../../geometry/arrangement.ts'
import type { Point } from '../../geometry/boxes.ts'
import { moveObject } from '../../geometry/dragSelection.ts'
import type { Studio } from '../../panel/useStudio.ts'
import type { DesignSession, OpenDesign } from '../session/createDesignSession.ts'
import { focusWords } from './focusCanvas.ts'
import {
  addObjects,
  changeObjects,
  changePage,
  primaryObject,
  selectedObjects,
  shownPage,
} from '../session/objects.ts'

/** Offset of a copy from its original, in pixels of the page. */
export const COPY_OFFSET = 12

/** Whether anything is selected, and all of it can be changed. */
export function canChangeSelection(open: OpenDesign): boolean {
  const objects = selectedObjects(open)
  return !open.readOnly && objects.length > 0 && !objects.some(({ locked }) => locked)
}

export function deleteSelection(design: DesignSession): void {
  const open = design.getState()
  if (!canChangeSelection(open)) return
  const { selected } = open
  changePage(design, (page) => ({
    ...page,
    elements: page.elements.filter(({ id }) => !selected.includes(id)),
  }))
}

export const hasRoomFor = (open: OpenDesign, count: number): boolean =>
  (shownPage(open)?.elements.length ?? 0) + count <= LIMITS.elements

/**
 * Inserts copies in front of all other objects and selects them. Returns whether there was room for
 * them.
 */
export function insertObjectCopies(
  { design, toast }: Pick<Studio, 'design' | 'toast'>,
  objects: readonly DesignElement[],
  offset = COPY_OFFSET,
): boolean {
  const open = design.getState()
  if (open.readOnly || !open.document || objects.length === 0) return false
  if (!hasRoomFor(open, objects.length)) {
    toast(
      'This page can hold up to 80 objects. Remove an object or add a page before pasting or duplicating.',
      'warning',
    )
    return false
  }
  const copies = copyObjects(objects).map((copy) => ({
    ...moveObject(copy, { x: offset, y: offset }),
    name: `${copy.name.slice(0, LIMITS.layerName - COPY.length)}${COPY}`,
  }))
  addObjects(design, copies)
  return true
}

const COPY = ' copy'

export function duplicateSelection(studio: Pick<Studio, 'design' | 'toast'>): void {
  const open = studio.design.getState()
  if (canChangeSelection(open)) insertObjectCopies(studio, selectedObjects(open))
}

export function moveSelection(design: DesignSession, by: Point, name: string): void {
  if (canChangeSelection(design.getState()))
    changeObjects(design, (object) => moveObject(object, by), { name })
}

/** Focuses the text field if the selected object is a text. */
export function editWords(design: DesignSession): void {
  const open = design.getState()
  const object = primaryObject(open)
  if (object?.type !== 'text' || object.locked || open.readOnly) return
  design.showPane('Object')
  focusWords()
}

export const selectAll = (design: DesignSession): void =>
  design.select(shownPage(design.getState())?.elements.map(({ id }) => id) ?? [])

/** Turns the style on for all selected texts, or off if all of them have it. */
export function toggleLetters(design: DesignSession, style: 'bold' | 'italic' | 'underline'): void {
  const open = design.getState()
  if (!canChangeSelection(open)) return
  const texts = selectedObjects(open).filter(
    (object): object is TextElement => object.type === 'text',
  )
  const isOn = !texts.every((text) => text[style])
  changeObjects(design, (text) => ({ ...text, [style]: isOn }), { ids: texts.map(({ id }) => id) })
}

export function groupSelection(design: DesignSession): void {
  const group_id = uuid()
  if (canChangeSelection(design.getState()))
    changeObjects(design, (object) => ({ ...object, group_id }))
}

export function ungroupSelection(design: DesignSession): void {
  if (canChangeSelection(design.getState()))
    changeObjects(design, ({ group_id: _group, ...object }) => object as DesignElement)
}

export function arrangeSelection(design: DesignSession, mode: Alignment | Distribution): void {
  const open = design.getState()
  if (canChangeSelection(open))
    changePage(design, (page) => distributeElements(page, open.selected, mode))
}
