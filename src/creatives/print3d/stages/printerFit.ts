import { isPrintableSize, type PrintBrief } from '../prototype.ts'

type Sizes = readonly (number | null | undefined)[]

/** Width, depth and height of the printer's build space. */
export const getBuildSpace = (brief: PrintBrief): Sizes => [
  brief.build_width_mm,
  brief.build_depth_mm,
  brief.build_height_mm,
]

export const isTooLargeForPrinter = (modelSizes: readonly number[], buildSpace: Sizes): boolean =>
  buildSpace.some((size, axis) => typeof size === 'number' && size < (modelSizes[axis] ?? 0))

/** Returns the height at which the model just fits, or null if that is out of range. */
export function getFittingHeight(modelSizes: readonly number[], buildSpace: Sizes): number | null {
  const factor = Math.min(
    ...buildSpace.map((size, axis) => (size ?? 0) / (modelSizes[axis] ?? Infinity)),
  )
  const height = (modelSizes[2] ?? 0) * factor
  return isPrintableSize(height) ? height : null
}
