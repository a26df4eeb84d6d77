/*
 * Edits the selected objects on behalf of keyboard shortcuts and other callers. Most functions
 * read the session's state, stop if the selection can't be edited, and then hand a function that
 * returns new objects or a new page to the session helpers. Nothing is mutated in place. Inserting
 * copies has its own checks, because the objects it receives needn't be selected.
 */
import { createUuid } from '../../../lib/ids.ts'
import { LIMITS } from '../../document/limits.ts'
import { copyObjectsWithNewIds } from '../../document/pages.ts'
import type { DesignElement, TextElement } from '../../document/records.ts'
import {
  distributeElements,
  type Alignment,
  type Distribution,
} from '../../geometry/arrangement.ts'
import type { Point } from '../../geometry/boxes.ts'
import { moveObject } from '../../geometry/applyDragToObjects.ts'
import type { Studio } from '../../panel/useStudio.ts'
import type { DesignSession } from '../session/createDesignSession.ts'
import type { ChangeOptions, OpenDesign } from '../session/designState.ts'
import { focusObjectTextField } from './focusCanvas.ts'
import {
  insertAndSelectObjects,
  changeObjects,
  changeSelectedObjects,
  changePage,
  getLastSelectedObject,
  getSelectedObjects,
  getCurrentPage,
} from '../session/objects.ts'

/** Offset of a copy from its original, in pixels of the page. */
export const COPY_OFFSET = 12

/** Returns whether any objects are selected, and all of them can be changed. */
export function canEditSelectedObjects(state: OpenDesign): boolean {
  // One locked object blocks the edit for the whole selection. The length check is needed because
  // an empty selection has no locked objects either.
  const objects = getSelectedObjects(state)
  return !state.readOnly && objects.length > 0 && !objects.some(({ locked }) => locked)
}

export function deleteSelectedObjects(design: DesignSession): void {
  const state = design.getState()
  if (!canEditSelectedObjects(state)) return
  const { selected } = state
  changePage(design, (page) => ({
    ...page,
    elements: page.elements.filter(({ id }) => !selected.includes(id)),
  }))
}

/**
 * Filling the page exactly to the limit is allowed: two below it, two more objects fit but three
 * don't. A missing page counts as empty.
 */
export const hasRoomForObjects = (state: OpenDesign, count: number): boolean =>
  (getCurrentPage(state)?.elements.length ?? 0) + count <= LIMITS.elements

/**
 * Inserts copies of objects in front of all others on the page, and selects them. Returns false if
 * the page would have too many objects.
 */
export function insertObjectCopies(
  { design, toast }: Pick<Studio, 'design' | 'toast'>,
  objects: readonly DesignElement[],
  offset = COPY_OFFSET,
): boolean {
  // These cases also return false, but without a message. Locks aren't checked here, so callers
  // that care must do it first.
  const state = design.getState()
  if (state.readOnly || !state.document || objects.length === 0) return false
  // It's all or nothing: if only some of the copies would fit, none are inserted.
  if (!hasRoomForObjects(state, objects.length)) {
    toast(
      `This page can hold up to ${LIMITS.elements} objects. Remove an object or add a page before pasting or duplicating.`,
      'warning',
    )
    return false
  }
  // The name is shortened before the suffix is added, so that the result never exceeds the limit.
  // The suffix takes five characters, which leaves the limit minus five for the original name.
  const copies = copyObjectsWithNewIds(objects).map((copy) => ({
    ...moveObject(copy, { x: offset, y: offset }),
    name: `${copy.name.slice(0, LIMITS.layerName - COPY_SUFFIX.length)}${COPY_SUFFIX}`,
  }))
  insertAndSelectObjects(design, copies)
  return true
}

/**
 * Declared below its use, which works because it's only read when a copy is made, after the module
 * has loaded.
 */
const COPY_SUFFIX = ' copy'

export function duplicateSelectedObjects(studio: Pick<Studio, 'design' | 'toast'>): void {
  const state = studio.design.getState()
  if (canEditSelectedObjects(state)) insertObjectCopies(studio, getSelectedObjects(state))
}

/**
 * Repeated calls can share an `undoStep` in the options, as the arrow keys do while held down, so
 * that one undo reverts them all.
 */
export function moveSelectedObjects(
  design: DesignSession,
  delta: Point,
  options: ChangeOptions,
): void {
  if (canEditSelectedObjects(design.getState()))
    changeSelectedObjects(design, (object) => moveObject(object, delta), options)
}

/** If the selected object is a text, focuses the field in which the text is edited. */
export function focusFieldForSelectedText(design: DesignSession): void {
  const state = design.getState()
  const object = getLastSelectedObject(state)
  // Only the last selected object counts here, so other selected objects may be locked or of
  // another type.
  if (object?.type !== 'text' || object.locked || state.readOnly) return
  // The pane has to be shown first: the field is looked up in the next animation frame, when the
  // pane can have rendered it.
  design.showPane('Object')
  focusObjectTextField()
}

/**
 * Includes locked objects, after which the functions that check the selection refuse to change any
 * of it. Without a page, the selection becomes empty.
 */
export const selectAllObjects = (design: DesignSession): void =>
  design.select(getCurrentPage(design.getState())?.elements.map(({ id }) => id) ?? [])

/**
 * Turns a text style (such as bold) on for all selected texts, or off if all of them already have
 * it.
 */
export function toggleTextStyle(
  design: DesignSession,
  style: 'bold' | 'italic' | 'underline',
): void {
  const state = design.getState()
  if (!canEditSelectedObjects(state)) return
  const texts = getSelectedObjects(state).filter(
    (object): object is TextElement => object.type === 'text',
  )
  // With one bold and one plain text, the first call makes both bold and the second makes both
  // plain. A style that isn't set counts as off.
  const shouldTurnOn = !texts.every((text) => text[style])
  changeObjects(design, (text) => ({ ...text, [style]: shouldTurnOn }), {
    ids: texts.map(({ id }) => id),
  })
}

export function groupSelectedObjects(design: DesignSession): void {
  // Created once, outside the callback, so that all objects share it. An id per object would leave
  // each in a group of its own. Any earlier group id is replaced, so groups don't nest.
  const group_id = createUuid()
  if (canEditSelectedObjects(design.getState()))
    changeSelectedObjects(design, (object) => ({ ...object, group_id }))
}

/**
 * Removes the property itself instead of setting it to undefined.
 */
export function ungroupSelectedObjects(design: DesignSession): void {
  if (canEditSelectedObjects(design.getState()))
    changeSelectedObjects(design, ({ group_id: _group, ...object }) => object as DesignElement)
}

export function alignOrDistributeSelectedObjects(
  design: DesignSession,
  mode: Alignment | Distribution,
): void {
  const state = design.getState()
  if (canEditSelectedObjects(state))
    changePage(design, (page) => distributeElements(page, state.selected, mode))
}
