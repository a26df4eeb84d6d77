import type { DesignPage } from '../../document/records.ts'
import type { Point } from '../../geometry/boxes.ts'
import type { Studio } from '../../panel/useStudio.ts'

/** Position of the pointer, with the modifier keys. */
export interface Pointer {
  /** Position in coordinates of the page. It can be outside the page. */
  pagePoint: Point
  /** Position in coordinates of the viewport. */
  screenPoint: Point
  shift: boolean
  alt: boolean
}

/** A pointer press on the canvas, with everything that the tools need to know about it. */
export interface Press extends Pointer {
  studio: Pick<Studio, 'design' | 'toast'>
  page: DesignPage
  /** Zoom of the canvas, as screen pixels for each pixel of the page. */
  scale: number
  target: Element
  /** The element that scrolls the canvas. */
  area: HTMLElement
  svg: SVGSVGElement
}

/**
 * Handlers for a drag on the canvas. To avoid accumulated errors, each call calculates the result
 * from the page as it was when the pointer was pressed.
 */
export interface Drag {
  /** Called once per frame. `trail` contains all pointer positions since the last call. */
  move: (to: Pointer, trail: readonly Point[]) => void
  end?: () => void
  cancel?: () => void
}

/**
 * What a canvas tool does when the pointer is pressed. Returns the handlers for the drag, or null
 * if there is nothing to drag.
 */
export type Tool = (press: Press) => Drag | null

/** Converts a position in the viewport to coordinates of the page. */
function toPagePoint(svg: SVGSVGElement, { width, height }: DesignPage, { x, y }: Point): Point {
  const box = svg.getBoundingClientRect()
  return {
    x: ((x - box.left) * width) / (box.width || 1),
    y: ((y - box.top) * height) / (box.height || 1),
  }
}

export function getPointerOnPage(
  { svg, page }: Pick<Press, 'svg' | 'page'>,
  { clientX, clientY, shiftKey, altKey }: MouseEvent,
): Pointer {
  const screenPoint = { x: clientX, y: clientY }
  const pagePoint = toPagePoint(svg, page, screenPoint)
  return { pagePoint, screenPoint, shift: shiftKey, alt: altKey }
}

/** Moves a point outside the page to the nearest edge. */
export const clampPointToPage = ({ x, y }: Point, { width, height }: DesignPage): Point => ({
  x: Math.max(0, Math.min(width, x)),
  y: Math.max(0, Math.min(height, y)),
})

/**
 * Calls the handlers of a drag when the pointer moves, until the pointer is released or the gesture
 * ends for another reason.
 */
export function trackPointerDuringDrag(press: Press, pointerId: number, drag: Drag): void {
  const { area, target } = press
  const { design } = press.studio
  const trackingController = new AbortController()
  const { signal } = trackingController
  let pendingEvents: PointerEvent[] = []
  let frame = 0
  const applyPendingPointerMoves = () => {
    const events = pendingEvents
    const last = events.at(-1)
    pendingEvents = []
    frame = 0
    if (last)
      drag.move(
        getPointerOnPage(press, last),
        events.map((event) => getPointerOnPage(press, event).pagePoint),
      )
  }
  const stopTracking = () => {
    trackingController.abort()
    cancelAnimationFrame(frame)
    area.style.removeProperty('cursor')
  }
  const createHandlerForCurrentPointer =
    (act: (event: PointerEvent) => void) => (event: PointerEvent) => {
      if (event.pointerId === pointerId) act(event)
    }
  design.beginGesture({
    end() {
      stopTracking()
      drag.end?.()
    },
    cancel() {
      stopTracking()
      drag.cancel?.()
    },
  })
  area.style.cursor = getComputedStyle(target).cursor.replace(/^grab$/, 'grabbing')
  area.setPointerCapture(pointerId)
  const handleMove = createHandlerForCurrentPointer((event) => {
    // `getCoalescedEvents` doesn't exist in browsers on older tablets. Use the event itself there.
    const coalescedEvents = 'getCoalescedEvents' in event ? event.getCoalescedEvents() : []
    pendingEvents.push(...(coalescedEvents.length > 0 ? coalescedEvents : [event]))
    frame ||= requestAnimationFrame(applyPendingPointerMoves)
  })
  const handleRelease = createHandlerForCurrentPointer(() => {
    applyPendingPointerMoves()
    // This calls `end` above.
    design.endGesture()
  })
  area.addEventListener('pointermove', handleMove, { signal })
  area.addEventListener('pointerup', handleRelease, { signal })
  area.addEventListener('pointercancel', createHandlerForCurrentPointer(design.cancelGesture), {
    signal,
  })
  area.addEventListener('lostpointercapture', createHandlerForCurrentPointer(design.endGesture), {
    signal,
  })
}
