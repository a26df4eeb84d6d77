import type { DesignPage } from '../../document/records.ts'
import type { Point } from '../../geometry/boxes.ts'
import type { Studio } from '../../panel/useStudio.ts'

/** Where the pointer is. */
export interface Pointer {
  /** On the page, or beside it. */
  at: Point
  /** On the screen. */
  client: Point
  shift: boolean
  alt: boolean
}

/** A press on the canvas, with what the tools need to know about it. */
export interface Press extends Pointer {
  studio: Pick<Studio, 'design' | 'toast'>
  page: DesignPage
  /** Pixels of the screen for one of the page. */
  scale: number
  target: Element
  /** What scrolls. */
  area: HTMLElement
  svg: SVGSVGElement
}

/** What a press begins. It is always worked out from the page as it was then. */
export interface Drag {
  /** Once a frame. `trail` has all points since the last one. */
  move: (to: Pointer, trail: readonly Point[]) => void
  end?: () => void
  cancel?: () => void
}

/** Null: the press has done all there is to do. */
export type Tool = (press: Press) => Drag | null

/** The one who knows where the page lies. */
function toPagePoint(svg: SVGSVGElement, { width, height }: DesignPage, { x, y }: Point): Point {
  const box = svg.getBoundingClientRect()
  return {
    x: ((x - box.left) * width) / (box.width || 1),
    y: ((y - box.top) * height) / (box.height || 1),
  }
}

export function pointerOf(
  { svg, page }: Pick<Press, 'svg' | 'page'>,
  { clientX, clientY, shiftKey, altKey }: MouseEvent,
): Pointer {
  const client = { x: clientX, y: clientY }
  return { at: toPagePoint(svg, page, client), client, shift: shiftKey, alt: altKey }
}

/** Keeps a place on the page. */
export const clampToPage = ({ x, y }: Point, { width, height }: DesignPage): Point => ({
  x: Math.max(0, Math.min(width, x)),
  y: Math.max(0, Math.min(height, y)),
})

/** Follows one pointer until it is let go, or until something else ends the gesture. */
export function trackPointer(press: Press, pointerId: number, drag: Drag): void {
  const { area, target } = press
  const { design } = press.studio
  const following = new AbortController()
  const { signal } = following
  let waiting: PointerEvent[] = []
  let frame = 0
  const draw = () => {
    const events = waiting
    const last = events.at(-1)
    waiting = []
    frame = 0
    if (last)
      drag.move(
        pointerOf(press, last),
        events.map((event) => pointerOf(press, event).at),
      )
  }
  const stop = (then?: () => void) => () => {
    following.abort()
    cancelAnimationFrame(frame)
    area.style.removeProperty('cursor')
    then?.()
  }
  const mine = (act: (event: PointerEvent) => void) => (event: PointerEvent) => {
    if (event.pointerId === pointerId) act(event)
  }
  design.beginGesture({ end: stop(drag.end), cancel: stop(drag.cancel) })
  area.style.cursor = getComputedStyle(target).cursor.replace(/^grab$/, 'grabbing')
  area.setPointerCapture(pointerId)
  const onMove = mine((event) => {
    // Older tablets don't have it.
    const passed = 'getCoalescedEvents' in event ? event.getCoalescedEvents() : []
    waiting.push(...(passed.length > 0 ? passed : [event]))
    frame ||= requestAnimationFrame(draw)
  })
  const onRelease = mine(() => {
    draw()
    design.endGesture()
  })
  area.addEventListener('pointermove', onMove, { signal })
  area.addEventListener('pointerup', onRelease, { signal })
  area.addEventListener('pointercancel', mine(design.cancelGesture), { signal })
  area.addEventListener('lostpointercapture', mine(design.endGesture), { signal })
}
