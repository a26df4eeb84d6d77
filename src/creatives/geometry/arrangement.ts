import { clearTextLayout } from '../document/pages.ts'
import type { DesignElement, DesignPage } from '../document/records.ts'
import { selectionBounds, type Box, type Point } from './boxes.ts'

export type Alignment = 'left' | 'center' | 'right' | 'top' | 'middle' | 'bottom'
export type Distribution = 'horizontal' | 'vertical'

/**
 * Aligns objects with each other, or distributes them with equal gaps. Returns the same page if there
 * are too few objects for that.
 */
export function distributeElements(
  page: DesignPage,
  ids: readonly string[],
  mode: Alignment | Distribution,
): DesignPage {
  const chosen = page.elements.filter(({ id, locked }) => ids.includes(id) && !locked)
  // The first and the last object of a distribution stay where they are, so it needs a third one.
  const isDistribution = mode === 'horizontal' || mode === 'vertical'
  if (chosen.length < (isDistribution ? 3 : 2)) return page
  const positions = getArrangedPositions(chosen, mode)
  const moveToPosition = (object: DesignElement) =>
    positions.has(object.id) ? clearTextLayout({ ...object, ...positions.get(object.id) }) : object
  return { ...page, elements: page.elements.map(moveToPosition) }
}

function getArrangedPositions(
  chosen: readonly DesignElement[],
  mode: Alignment | Distribution,
): Map<string, Partial<Point>> {
  const bounds = selectionBounds(chosen)
  if (mode === 'horizontal') return getEvenlySpacedPositions(chosen, bounds, 'x', 'width')
  if (mode === 'vertical') return getEvenlySpacedPositions(chosen, bounds, 'y', 'height')
  return new Map(chosen.map((object) => [object.id, ALIGN[mode](object, bounds)]))
}

const ALIGN: Record<Alignment, (object: Box, all: Box) => Partial<Point>> = {
  left: (_object, all) => ({ x: all.x }),
  center: ({ width }, all) => ({ x: all.x + (all.width - width) / 2 }),
  right: ({ width }, all) => ({ x: all.x + all.width - width }),
  top: (_object, all) => ({ y: all.y }),
  middle: ({ height }, all) => ({ y: all.y + (all.height - height) / 2 }),
  bottom: ({ height }, all) => ({ y: all.y + all.height - height }),
}

/**
 * Returns the new positions of objects that are distributed with equal gaps: the first one stays
 * where it is, and the last one ends where the selection ends.
 */
function getEvenlySpacedPositions(
  chosen: readonly DesignElement[],
  bounds: Box,
  axis: 'x' | 'y',
  side: 'width' | 'height',
): Map<string, Partial<Point>> {
  const usedSpace = chosen.reduce((sum, object) => sum + object[side], 0)
  const gapBetweenObjects = (bounds[side] - usedSpace) / (chosen.length - 1)
  let nextPosition = bounds[axis]
  return new Map(
    chosen
      .toSorted((one, other) => one[axis] - other[axis])
      .map((object) => {
        const position = nextPosition
        nextPosition += object[side] + gapBetweenObjects
        return [object.id, { [axis]: position }]
      }),
  )
}
