import { clearTextLayout, pageAt, withPage } from '../../document/pages.ts'
import type { DesignElement, DesignPage } from '../../document/records.ts'
import type { DesignSession, OpenDesign } from './createDesignSession.ts'

/** What people call them. */
export const OBJECT_KINDS: Record<DesignElement['type'], string> = {
  text: 'Text',
  image: 'Image',
  rect: 'Shape',
  ellipse: 'Ellipse',
  path: 'Path',
}

/** The page on view; null while no design is open. */
export const shownPage = ({ document, page }: OpenDesign): DesignPage | null =>
  document && pageAt(document, page)

/** What the controls are about, as the document has it: a gesture on its way draws nothing new. */
export function primaryObject(open: OpenDesign): DesignElement | null {
  const id = open.selected.at(-1)
  if (id === undefined) return null
  return shownPage(open)?.elements.find((object) => object.id === id) ?? null
}

/** The same, as a gesture shows it. */
export const selectedObject = (open: OpenDesign): DesignElement | null =>
  open.live.get(open.selected.at(-1) ?? '') ?? primaryObject(open)

/** All that are selected, in the order of the page and as the document has them. */
export const selectedObjects = (open: OpenDesign): DesignElement[] =>
  shownPage(open)?.elements.filter(({ id }) => open.selected.includes(id)) ?? []

/** One step; see `change` of the session for its name. */
export function changePage(
  design: DesignSession,
  change: (page: DesignPage) => DesignPage,
  name?: string,
): void {
  const open = design.getState()
  const page = shownPage(open)
  if (page) design.change(withPage(open.document!, open.page, change(page)), name)
}

interface WhichObjects {
  /** By default those that are selected. */
  ids?: readonly string[]
  /** The name of the step. */
  name?: string | undefined
}

/** Changes objects of the page on view in one step; protected ones stay as they are. */
export function changeObjects(
  design: DesignSession,
  change: (object: DesignElement) => DesignElement,
  { ids = design.getState().selected, name }: WhichObjects = {},
): void {
  const changeOne = (object: DesignElement) => {
    if (object.locked || !ids.includes(object.id)) return object
    const changed = change(object)
    return changed === object ? object : clearTextLayout(changed)
  }
  changePage(design, (page) => ({ ...page, elements: page.elements.map(changeOne) }), name)
}

/** Gives the object of the controls other values: `changeObject(design, { fill }, 'fill')`. */
export function changeObject(design: DesignSession, part: object, name?: string): void {
  const id = design.getState().selected.at(-1)
  if (id === undefined) return
  const change = (object: DesignElement) => ({ ...object, ...part }) as DesignElement
  changeObjects(design, change, { ids: [id], name: name && `${name} ${id}` })
}

/** Puts objects in front of all others and selects them. */
export function addObjects(design: DesignSession, objects: readonly DesignElement[]): void {
  changePage(design, (page) => ({ ...page, elements: [...page.elements, ...objects] }))
  design.select(objects.map(({ id }) => id))
}
