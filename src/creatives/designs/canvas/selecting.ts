import type { DesignElement } from '../../document/records.ts'
import { dragSelection, type DragMode } from '../../geometry/dragSelection.ts'
import type { DesignSession } from '../session/createDesignSession.ts'
import { changeObjects, selectedObjects } from '../session/objects.ts'
import { selectObject } from '../session/selection.ts'
import type { Press, Tool } from './press.ts'

/** A hand that trembles while it presses moves nothing. Who takes a handle means to drag. */
const MIN_DISTANCE = 6
const MIN_DISTANCE_BY_HANDLE = 3

/** Selects what is pressed, and drags the selection or one of its handles. */
export const selecting: Tool = (press) => {
  const { design } = press.studio
  const mode = press.target.closest<SVGElement>('[data-handle]')?.dataset['handle'] as
    | Exclude<DragMode, 'move'>
    | undefined
  if (!mode && !selectPressed(press)) return null
  const open = design.getState()
  const objects = selectedObjects(open)
  if (objects.length === 0 || objects.some(({ locked }) => locked)) return null
  const { page, at, client, scale } = press
  const drag = {
    page,
    objects,
    mode: mode ?? 'move',
    from: at,
    scale,
    snapsToObjects: open.snapsToObjects,
  } as const
  const least = mode ? MIN_DISTANCE_BY_HANDLE : MIN_DISTANCE
  let hasMoved = false
  return {
    move(to) {
      hasMoved ||= Math.hypot(to.client.x - client.x, to.client.y - client.y) >= least
      if (hasMoved) design.showLive(dragSelection(drag, to.at, to))
    },
    end: () => commitLive(design),
  }
}

/** Whether what is selected can be dragged now. One that is selected already keeps the others. */
function selectPressed({ studio: { design }, target, shift }: Press): boolean {
  const id = target.closest<SVGElement>('[data-object]')?.dataset['object'] ?? null
  const { selected, selectsMany } = design.getState()
  const adds = shift || selectsMany
  if (adds || id === null || !selected.includes(id)) selectObject(design, id, { adds })
  return !adds
}

/** Puts what a gesture has shown into the document, in one step. */
export function commitLive(design: DesignSession): void {
  const { live } = design.getState()
  const keep = (object: DesignElement) => live.get(object.id) ?? object
  if (live.size > 0) changeObjects(design, keep, { ids: [...live.keys()] })
}
