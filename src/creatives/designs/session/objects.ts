import { clearTextLayout, getPage, replacePage } from '../../document/pages.ts'
import type { DesignElement, DesignPage } from '../../document/records.ts'
import type { DesignSession, OpenDesign } from './createDesignSession.ts'

/** The labels of object types. */
export const OBJECT_KINDS: Record<DesignElement['type'], string> = {
  text: 'Text',
  image: 'Image',
  rect: 'Shape',
  ellipse: 'Ellipse',
  path: 'Path',
}

/** The current page. Null while no design is open. */
export const getCurrentPage = ({ document, page }: OpenDesign): DesignPage | null =>
  document && getPage(document, page)

/**
 * Returns the selected object that the controls show (the last selected one). It doesn't include
 * the changes of a running gesture, which avoids re-renders.
 */
export function getPrimaryObject(state: OpenDesign): DesignElement | null {
  const id = state.selected.at(-1)
  if (id === undefined) return null
  return getCurrentPage(state)?.elements.find((object) => object.id === id) ?? null
}

/** Like `getPrimaryObject`, but with the changes of a running gesture. */
export const getLivePrimaryObject = (state: OpenDesign): DesignElement | null =>
  state.liveObjects.get(state.selected.at(-1) ?? '') ?? getPrimaryObject(state)

/**
 * Returns all selected objects, from back to front. They don't include the changes of a running
 * gesture.
 */
export const getSelectedObjects = (state: OpenDesign): DesignElement[] =>
  getCurrentPage(state)?.elements.filter(({ id }) => state.selected.includes(id)) ?? []

/**
 * Changes the current page in one step that can be undone. For `undoStep`, see `change` in
 * `createDesignSession`.
 */
export function changePage(
  design: DesignSession,
  change: (page: DesignPage) => DesignPage,
  undoStep?: string,
): void {
  const state = design.getState()
  const page = getCurrentPage(state)
  if (page) design.change(replacePage(state.document!, state.page, change(page)), undoStep)
}

interface ChangeOptions {
  /** Ids of the objects to change. Defaults to the selected ones. */
  ids?: readonly string[]
  /** See `change` in `createDesignSession`. */
  undoStep?: string | undefined
}

/**
 * Changes objects of the current page in one step that can be undone. Protected objects are
 * skipped.
 */
export function changeObjects(
  design: DesignSession,
  change: (object: DesignElement) => DesignElement,
  { ids = design.getState().selected, undoStep }: ChangeOptions = {},
): void {
  const changeOne = (object: DesignElement) => {
    if (object.locked || !ids.includes(object.id)) return object
    const changed = change(object)
    return changed === object ? object : clearTextLayout(changed)
  }
  changePage(design, (page) => ({ ...page, elements: page.elements.map(changeOne) }), undoStep)
}

/**
 * Changes properties of the object that the controls show:
 * `changePrimaryObject(design, { fill }, 'fill')`.
 */
export function changePrimaryObject(design: DesignSession, part: object, undoStep?: string): void {
  const id = design.getState().selected.at(-1)
  if (id === undefined) return
  const change = (object: DesignElement) => ({ ...object, ...part }) as DesignElement
  changeObjects(design, change, { ids: [id], undoStep: undoStep && `${undoStep} ${id}` })
}

/** Adds objects in front of all others and selects them. */
export function addObjects(design: DesignSession, objects: readonly DesignElement[]): void {
  changePage(design, (page) => ({ ...page, elements: [...page.elements, ...objects] }))
  design.select(objects.map(({ id }) => id))
}
