interface Size {
  width: number
  height: number
}

/**
 * `GAP` is the distance between a popup and its anchor, and `MARGIN` the minimum distance between a
 * popup and the edge of the window, in pixels.
 */
const GAP = 4
const MARGIN = 8

export type Side = 'below' | 'above'

/** Returns where to place a popup so that all of it is in view, if necessary on the other side. */
export function getPopupPosition(
  anchor: Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>,
  popupSize: Size,
  viewportSize: Size,
  align: 'start' | 'end' = 'start',
  side: Side = 'below',
): { left: number; top: number; maxHeight: number } {
  const roomBelow = viewportSize.height - anchor.bottom - GAP - MARGIN
  const roomAbove = anchor.top - GAP - MARGIN
  const [wantedRoom, otherRoom] = side === 'below' ? [roomBelow, roomAbove] : [roomAbove, roomBelow]
  const fits = popupSize.height <= wantedRoom || wantedRoom >= otherRoom
  const isBelow = fits ? side === 'below' : side === 'above'
  const maxHeight = Math.max(0, isBelow ? roomBelow : roomAbove)
  const top = isBelow
    ? anchor.bottom + GAP
    : anchor.top - GAP - Math.min(popupSize.height, maxHeight)
  const alignedLeft = align === 'start' ? anchor.left : anchor.right - popupSize.width
  const left = Math.max(
    MARGIN,
    Math.min(alignedLeft, viewportSize.width - popupSize.width - MARGIN),
  )
  return { left, top, maxHeight }
}
