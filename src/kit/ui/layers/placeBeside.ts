interface Size {
  width: number
  height: number
}

/** The distance to the anchor, and the minimum distance to the edge of the window. */
const GAP = 4
const MARGIN = 8

export type Side = 'below' | 'above'

/** Returns where to place a popup so that all of it is in view, if necessary on the other side. */
export function placeBeside(
  anchor: Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>,
  size: Size,
  view: Size,
  align: 'start' | 'end' = 'start',
  side: Side = 'below',
): { left: number; top: number; maxHeight: number } {
  const below = view.height - anchor.bottom - GAP - MARGIN
  const above = anchor.top - GAP - MARGIN
  const [wantedRoom, otherRoom] = side === 'below' ? [below, above] : [above, below]
  const fits = size.height <= wantedRoom || wantedRoom >= otherRoom
  const goesBelow = fits === (side === 'below')
  const maxHeight = Math.max(0, goesBelow ? below : above)
  const top = goesBelow ? anchor.bottom + GAP : anchor.top - GAP - Math.min(size.height, maxHeight)
  const wanted = align === 'start' ? anchor.left : anchor.right - size.width
  const left = Math.max(MARGIN, Math.min(wanted, view.width - size.width - MARGIN))
  return { left, top, maxHeight }
}
