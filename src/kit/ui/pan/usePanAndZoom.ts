import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'

interface PanOptions {
  /**
   * The scale of the content, where 1 is its normal size. When it changes, the center of the view
   * stays in place.
   */
  zoom: number
  /**
   * Whether the content can be dragged with the mouse. Set it to false if the mouse should select
   * text instead.
   */
  isDraggable?: boolean
  /**
   * Called with the new scale when the user zooms by pinching, or with the mouse wheel and Ctrl or
   * Cmd. The point under the fingers or the pointer stays in place.
   */
  onZoom?: (zoom: number) => void
}

/**
 * A point in the visible area, and the part of the content that is displayed there. Zooming keeps
 * that part at the same point.
 */
interface ZoomAnchor {
  x: number
  y: number
  left: number
  top: number
}

const WHEEL_STEP = 0.15

/**
 * Lets users drag the content of a scrolling element with a mouse or a pen. Touch scrolls natively.
 * With `onZoom`, the element needs `touch-action: pan-x pan-y`, so that the browser doesn't handle
 * pinch gestures itself.
 */
export function usePanAndZoom(
  area: HTMLElement | null,
  { zoom, isDraggable = true, onZoom }: PanOptions,
): void {
  const viewCenter = useRef<ZoomAnchor | null>(null)
  const zoomAnchor = useRef<ZoomAnchor | null>(null)
  const zoomAroundPoint = useEffectEvent(
    (change: (from: number) => number, x: number, y: number) => {
      if (!area || !onZoom) return
      const box = area.getBoundingClientRect()
      zoomAnchor.current = getZoomAnchor(area, x - box.left, y - box.top)
      onZoom(change(zoom))
    },
  )

  useLayoutEffect(() => {
    const anchor = zoomAnchor.current ?? viewCenter.current
    zoomAnchor.current = null
    if (!area) return
    if (anchor)
      area.scrollTo({
        left: anchor.left * area.scrollWidth - anchor.x,
        top: anchor.top * area.scrollHeight - anchor.y,
        behavior: 'instant',
      })
    viewCenter.current = getCenterZoomAnchor(area)
  }, [area, zoom])

  useEffect(() => {
    if (!area) return undefined
    const controller = new AbortController()
    const { signal } = controller
    const rememberViewCenter = () => {
      viewCenter.current = getCenterZoomAnchor(area)
    }
    area.addEventListener('scroll', rememberViewCenter, { signal, passive: true })
    if (isDraggable)
      area.addEventListener('pointerdown', (event) => startPanning(area, event), { signal })
    return () => controller.abort()
  }, [area, isDraggable])

  const canZoom = onZoom !== undefined
  useEffect(() => {
    if (!area || !canZoom) return undefined
    const controller = new AbortController()
    // Add the listeners without React, because React's own can't prevent the browser from zooming
    // the page.
    const options = { signal: controller.signal, passive: false }
    let pinch: { apart: number; zoom: number } | null = null
    const handleWheel = (event: WheelEvent) => {
      if (!event.ctrlKey && !event.metaKey) return
      event.preventDefault()
      const step = event.deltaY < 0 ? WHEEL_STEP : -WHEEL_STEP
      zoomAroundPoint((from) => from + step, event.clientX, event.clientY)
    }
    const handlePinchZoom = (event: TouchEvent) => {
      const [one, other] = event.touches
      if (!one || !other) {
        pinch = null
        return
      }
      event.preventDefault()
      const apart = Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY)
      if (apart === 0) return
      const x = (one.clientX + other.clientX) / 2
      const y = (one.clientY + other.clientY) / 2
      zoomAroundPoint(
        (from) => {
          pinch ??= { apart, zoom: from }
          return (pinch.zoom * apart) / pinch.apart
        },
        x,
        y,
      )
    }
    area.addEventListener('wheel', handleWheel, options)
    for (const name of ['touchstart', 'touchmove', 'touchend', 'touchcancel'] as const)
      area.addEventListener(name, handlePinchZoom, options)
    return () => controller.abort()
  }, [area, canZoom])
}

const getZoomAnchor = (area: HTMLElement, x: number, y: number): ZoomAnchor => ({
  x,
  y,
  left: (area.scrollLeft + x) / area.scrollWidth,
  top: (area.scrollTop + y) / area.scrollHeight,
})

/**
 * Returns the anchor that keeps the center of the visible area in place while zooming. Null while
 * the area is hidden.
 */
const getCenterZoomAnchor = (area: HTMLElement): ZoomAnchor | null =>
  area.clientWidth > 0 ? getZoomAnchor(area, area.clientWidth / 2, area.clientHeight / 2) : null

function startPanning(area: HTMLElement, pointerDown: PointerEvent) {
  const { pointerType, button, target, clientX, clientY, pointerId } = pointerDown
  if (pointerType === 'touch' || button !== 0) return
  if (target instanceof Element && target.closest('a, button, input, select')) return
  const box = area.getBoundingClientRect()
  const isOnScrollbar =
    clientX - box.left > area.clientWidth || clientY - box.top > area.clientHeight
  if (isOnScrollbar) return
  const { scrollLeft, scrollTop } = area
  const drag = new AbortController()
  const { signal } = drag
  area.setPointerCapture(pointerId)
  area.dataset.panning = ''
  const panAreaWithPointer = (event: PointerEvent) => {
    area.scrollLeft = scrollLeft + clientX - event.clientX
    area.scrollTop = scrollTop + clientY - event.clientY
  }
  const endPanning = () => {
    drag.abort()
    delete area.dataset.panning
  }
  area.addEventListener('pointermove', panAreaWithPointer, { signal })
  area.addEventListener('lostpointercapture', endPanning, { signal })
}
