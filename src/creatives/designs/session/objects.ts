import { clearTextLayout, getPage, replacePage } from '../../document/pages.ts'
import type { DesignElement, DesignPage } from '../../document/records.ts'
import type { DesignSession } from './createDesignSession.ts'
import type { ChangeOptions, OpenDesign } from './designState.ts'

/** Labels for the types of objects in a design. */
export const OBJECT_KINDS: Record<DesignElement['type'], string> = {
  text: 'Text',
  image: 'Image',
  rect: 'Shape',
  ellipse: 'Ellipse',
  path: 'Path',
}

/** Returns the current page of the open design. Null while no design is open. */
export const getCurrentPage = ({ document, page }: OpenDesign): DesignPage | null =>
  document && getPage(document, page)

/**
 * Returns the object that was selected last, which the controls beside the canvas show. It doesn't
 * include the changes of a running drag, which avoids re-renders.
 */
export function getLastSelectedObject(state: OpenDesign): DesignElement | null {
  const id = state.selected.at(-1)
  if (id === undefined) return null
  return getCurrentPage(state)?.elements.find((object) => object.id === id) ?? null
}

/** Like `getLastSelectedObject`, but with the changes of a running drag. */
export const getLastSelectedObjectWithDragChanges = (state: OpenDesign): DesignElement | null =>
  state.liveObjects.get(state.selected.at(-1) ?? '') ?? getLastSelectedObject(state)

/**
 * Returns all selected objects, from back to front. They don't include the changes of a running
 * drag.
 */
export const getSelectedObjects = (state: OpenDesign): DesignElement[] =>
  getCurrentPage(state)?.elements.filter(({ id }) => state.selected.includes(id)) ?? []

/** Changes the current page in one step that can be undone. */
export function changePage(
  design: DesignSession,
  change: (page: DesignPage) => DesignPage,
  options?: ChangeOptions,
): void {
  const state = design.getState()
  const page = getCurrentPage(state)
  if (page) design.change(replacePage(state.document!, state.page, change(page)), options)
}

/** Changes the selected objects, except locked ones. */
export const changeSelectedObjects = (
  design: DesignSession,
  change: (object: DesignElement) => DesignElement,
  options?: ChangeOptions,
): void => changeObjects(design, change, { ...options, ids: design.getState().selected })

/** Changes the objects of the current page that have one of these IDs, except locked ones. */
export function changeObjects(
  design: DesignSession,
  change: (object: DesignElement) => DesignElement,
  { ids, undoStep }: ChangeOptions & { ids: readonly string[] },
): void {
  const changeObjectIfUnlocked = (object: DesignElement) => {
    if (object.locked || !ids.includes(object.id)) return object
    const changed = change(object)
    return changed === object ? object : clearTextLayout(changed)
  }
  changePage(design, (page) => ({ ...page, elements: page.elements.map(changeObjectIfUnlocked) }), {
    undoStep,
  })
}

/**
 * Changes properties of the object that was selected last. Example:
 * `changeLastSelectedObject(design, { fill }, { undoStep: 'fill' })`.
 */
export function changeLastSelectedObject(
  design: DesignSession,
  changes: object,
  { undoStep }: ChangeOptions = {},
): void {
  const id = design.getState().selected.at(-1)
  if (id === undefined) return
  const applyObjectChanges = (object: DesignElement) => ({ ...object, ...changes }) as DesignElement
  changeObjects(design, applyObjectChanges, {
    ids: [id],
    undoStep: undoStep && `${undoStep} ${id}`,
  })
}

/** Adds objects to the current page in front of all others, and selects them. */
export function insertAndSelectObjects(
  design: DesignSession,
  objects: readonly DesignElement[],
): void {
  changePage(design, (page) => ({ ...page, elements: [...page.elements, ...objects] }))
  design.select(objects.map(({ id }) => id))
}
