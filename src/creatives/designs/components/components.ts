/*
 * Stores selected objects as a component, and inserts copies of stored ones. A component is a
 * workspace item whose data has the shape of a small design, with the size and background of its
 * page, so insertion can read it with `readCreativeDocument`. Both directions run through
 * `runExclusive` and check after their request whether the user has left, before they show a
 * message or change the design.
 */
import { createUuid } from '../../../lib/ids.ts'
import { LIMITS } from '../../document/limits.ts'
import { newElementId } from '../../document/pages.ts'
import { readCreativeDocument } from '../../document/readDesign.ts'
import { DOCUMENT_SCHEMA, type DesignElement } from '../../document/records.ts'
import { loadWorkspaceItem } from '../../items/loadWorkspaceItem.ts'
import { readWorkspaceItem } from '../../items/records.ts'
import { showItemInLists } from '../../items/itemListUpdates.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import { hasRoomForObjects } from '../canvas/actions.ts'
import { insertAndSelectObjects, getSelectedObjects, getCurrentPage } from '../session/objects.ts'
import { runExclusive } from '../session/runExclusive.ts'
import { writeOnce } from '../../writes.ts'

/** Saves the selected objects as a component that can be inserted into other designs. */
export async function saveSelectedObjectsAsComponent(
  studio: StudioCore,
  name: string,
): Promise<boolean> {
  const { design, toast } = studio
  // Must come before the state is read, so that the result of a running drag is applied and saved
  // with the objects.
  design.endGesture()
  const state = design.getState()
  const page = getCurrentPage(state)
  const elements = getSelectedObjects(state)
  if (!page || elements.length === 0 || !name.trim()) return false
  const { width, height, background } = page
  const data = {
    width,
    height,
    background,
    schema: DOCUMENT_SCHEMA,
    title: name.trim().slice(0, LIMITS.title),
    elements,
    brief: '',
    notes: '',
    company_id: null,
    project_id: null,
  }
  return runExclusive(studio, async (hasUserLeft) => {
    const item = await writeOnce.create({
      path: 'workspace',
      body: { kind: 'component', data },
      read(answer) {
        const saved = readWorkspaceItem(answer)
        if (!saved) throw new Error('The component could not be verified. Please try again.')
        return saved
      },
    })
    // Comes before the check below, because the component has been saved even if the user has left
    // in the meantime.
    showItemInLists({ ...item, kind: 'component', name: data.title })
    if (hasUserLeft()) return false
    toast('Saved reusable component.')
    return true
  })
}

/** Inserts a copy of a saved component into the current page, as a new group. */
export function insertComponent(studio: StudioCore, id: number): Promise<boolean> {
  const loadAndInsertComponent = async (hasUserLeft: () => boolean) => {
    const { design, toast } = studio
    const item = await loadWorkspaceItem(id)
    // An item of another kind is treated like a missing one and ends in the same error.
    const component = item?.kind === 'component' ? readCreativeDocument(item.data) : null
    if (!component) throw new Error('That component is unavailable.')
    if (hasUserLeft()) return false
    design.endGesture()
    // The state is read only after loading, because the page, its objects or the read-only mode
    // may have changed during the wait.
    const state = design.getState()
    if (state.readOnly || !state.document) return false
    // Counts all objects of the component up front, so it is inserted whole or not at all.
    if (!hasRoomForObjects(state, component.elements.length))
      throw new Error(`This artboard supports up to ${LIMITS.elements} objects.`)
    insertAndSelectObjects(design, copyObjectsAsGroup(component.elements))
    toast('Inserted an independent component copy into this draft.')
    return true
  }
  return runExclusive(studio, loadAndInsertComponent, { hidesErrorAfterLeaving: true })
}

function copyObjectsAsGroup(objects: readonly DesignElement[]): DesignElement[] {
  const group_id = createUuid()
  // New ids keep the copies distinct when a component is inserted twice. The shared `group_id`
  // replaces earlier groups, so objects from two groups become one. Copies are unlocked because
  // `selectTool` doesn't drag a selection that contains a locked object.
  return objects.map((object) => ({ ...object, id: newElementId(), group_id, locked: false }))
}
