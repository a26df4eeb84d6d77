import type { Zoom } from '../session/designState.ts'

/** Zoom levels in the zoom menu, in percent. The buttons next to it zoom in smaller steps. */
const CANVAS_ZOOM_STEPS = [10, 25, 50, 75, 100, 150, 200, 300, 400, 800, 1600, 3200]

export const ZOOM_RANGE = { min: 10, max: 3200 } as const

/**
 * Returns the next zoom level in percent, ten percentage points up or down from the nearest
 * multiple of ten.
 */
export const getNextZoomPercent = (percent: number, step: 1 | -1): number =>
  Math.max(ZOOM_RANGE.min, Math.min(ZOOM_RANGE.max, Math.round(percent / 10) * 10 + 10 * step))

/** Returns the options of the zoom menu, including the current zoom. */
export function getZoomOptions(zoom: Zoom, fitPercent: number) {
  const steps = zoom === 'fit' ? CANVAS_ZOOM_STEPS : [...new Set([...CANVAS_ZOOM_STEPS, zoom])]
  return [
    { value: 'fit' as Zoom, label: `Fit · ${Math.round(fitPercent)}%` },
    ...steps
      .toSorted((one, other) => one - other)
      .map((percent) => ({ value: percent as Zoom, label: `${Math.round(percent * 10) / 10}%` })),
  ]
}
