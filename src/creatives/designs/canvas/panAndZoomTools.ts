import { flushSync } from 'react-dom'
import { ZOOM_RANGE } from '../pages/zoom.ts'
import type { Press, Tool } from './press.ts'

/** Hand tool: pans the page. */
export const handTool: Tool = ({ studio: { design }, screenPoint, area }) => {
  const { pan } = design.getState()
  const { scrollLeft, scrollTop } = area
  return {
    move: (to) =>
      // If the canvas has been scrolled since the start of the drag, compensate for it.
      design.panTo({
        x: pan.x + to.screenPoint.x - screenPoint.x + area.scrollLeft - scrollLeft,
        y: pan.y + to.screenPoint.y - screenPoint.y + area.scrollTop - scrollTop,
      }),
    cancel: () => design.panTo(pan),
  }
}

/**
 * Zoom tool: a click doubles the zoom, or halves it with Shift or Alt. The clicked point moves to
 * the center.
 */
export const zoomTool: Tool = (press) => {
  const { studio, scale, shift, alt } = press
  const requestedZoom = scale * 100 * (shift || alt ? 0.5 : 2)
  const zoom = Math.max(ZOOM_RANGE.min, Math.min(ZOOM_RANGE.max, requestedZoom))
  // Render synchronously, so that the page doesn't flash in its old position.
  flushSync(() => studio.design.zoomTo(zoom))
  scrollPointToCenter(press, zoom / 100)
  return null
}

function scrollPointToCenter({ area, svg, pagePoint }: Press, scale: number): void {
  const [view, page] = [area.getBoundingClientRect(), svg.getBoundingClientRect()]
  area.scrollBy({
    left: page.left - view.left + pagePoint.x * scale - area.clientWidth / 2,
    top: page.top - view.top + pagePoint.y * scale - area.clientHeight / 2,
    behavior: 'instant',
  })
}
