import { isInRange, type PrintBrief } from '../prototype.ts'

type Sizes = readonly (number | null | undefined)[]

/** Width, depth and height of the printer's build space. */
export const getBuildSpace = (brief: PrintBrief): Sizes => [
  brief.build_width_mm,
  brief.build_depth_mm,
  brief.build_height_mm,
]

export const isTooLarge = (model: readonly number[], space: Sizes): boolean =>
  space.some((size, axis) => typeof size === 'number' && size < (model[axis] ?? 0))

/** Returns the height at which the model just fits, or null if that is out of range. */
export function getFittingHeight(model: readonly number[], space: Sizes): number | null {
  const factor = Math.min(...space.map((size, axis) => (size ?? 0) / (model[axis] ?? Infinity)))
  const height = (model[2] ?? 0) * factor
  return isInRange(height) ? height : null
}
