import type { DesignPage, PageEditorSettings } from '../document/records.ts'
import type { Point } from './boxes.ts'

export type GuideSettings = Required<PageEditorSettings>
export type RulerUnit = GuideSettings['unit']

/**
 * Ruler and guide settings for pages that have none of their own. They share this object, because a
 * new one each time would re-render the components that select the settings.
 */
const DEFAULT_SETTINGS: GuideSettings = {
  unit: 'px',
  rulers: true,
  show_guides: true,
  snap: true,
  guides_locked: false,
  guides: [],
}

/** Returns the settings for the rulers and guides of a page, with defaults for missing ones. */
export const editorSettings = ({ editor }: Pick<DesignPage, 'editor'>): GuideSettings =>
  editor ? { ...DEFAULT_SETTINGS, ...editor } : DEFAULT_SETTINGS

/** How many pixels of the page each ruler unit has. */
export const UNIT_SCALE: Record<RulerUnit, number> = {
  px: 1,
  in: 96,
  cm: 96 / 2.54,
  mm: 96 / 25.4,
}

/** Distance at which dragged objects snap to guides, edges and other objects, in screen pixels. */
export const SNAP_DISTANCE = 6

/**
 * Returns how far to move an object so that one of its `points` snaps to the nearest target, or 0
 * if no target is close enough.
 */
export function nearestSnapDelta(
  targets: readonly number[],
  points: readonly number[],
  threshold: number,
): number {
  let best = threshold
  for (const target of targets)
    for (const point of points) if (Math.abs(target - point) < Math.abs(best)) best = target - point
  return Math.abs(best) < threshold ? best : 0
}

export const getGuidePositions = (page: DesignPage, axis: 'x' | 'y'): number[] =>
  editorSettings(page).guides.flatMap((guide) => (guide.axis === axis ? guide.position : []))

/**
 * Moves a point on the page to the nearest guides within `threshold`, if snapping to guides is on.
 * Hidden guides count, too.
 */
export function snapToGuides(
  { x, y }: Point,
  page: DesignPage,
  threshold: number,
  shouldSkip = false,
): Point {
  if (shouldSkip || !editorSettings(page).snap) return { x, y }
  return {
    x: x + nearestSnapDelta(getGuidePositions(page, 'x'), [x], threshold),
    y: y + nearestSnapDelta(getGuidePositions(page, 'y'), [y], threshold),
  }
}

export interface RulerTick {
  position: number
  label: string
}

const MIN_TICK_DISTANCE = 70
const MAX_TICKS = 4096

/** Returns the marks of a ruler in round steps of its unit, with enough space for their labels. */
export function rulerTicks(length: number, scale: number, unit: RulerUnit): RulerTick[] {
  const pixels = UNIT_SCALE[unit]
  const minStep = MIN_TICK_DISTANCE / (Math.max(0.001, scale) * pixels)
  const power = 10 ** Math.floor(Math.log10(minStep))
  const step = power * ([1, 2, 5].find((times) => times * power >= minStep) ?? 10)
  const ticks: RulerTick[] = []
  for (let at = 0; at * pixels <= length + 0.001 && ticks.length < MAX_TICKS; at += step)
    ticks.push({ position: at * pixels, label: formatRulerValue(at) })
  return ticks
}

/** Formats a number of ruler units with up to four decimals. */
export const formatRulerValue = (value: number): string => String(Number(value.toFixed(4)))
