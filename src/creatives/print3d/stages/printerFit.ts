import { isPrintableSize, type PrototypeBrief } from '../prototype.ts'

type Sizes = readonly (number | null | undefined)[]

/**
 * Returns the width, depth and height of the largest object that the user's printer can print, in
 * millimeters.
 */
export const getPrinterBuildSize = (brief: PrototypeBrief): Sizes => [
  brief.build_width_mm,
  brief.build_depth_mm,
  brief.build_height_mm,
]

export const isTooLargeForPrinter = (modelSizes: readonly number[], buildSize: Sizes): boolean =>
  buildSize.some((size, axis) => typeof size === 'number' && size < (modelSizes[axis] ?? 0))

/**
 * Returns the height at which a scaled model just fits into the printer. Null if that is too small
 * or too large to be created, or if the printer's size isn't completely known.
 */
export function getLargestPrintableHeight(
  modelSizes: readonly number[],
  buildSize: Sizes,
): number | null {
  // An unknown size of the printer counts as 0, so that the result is too small to be printable.
  const factor = Math.min(
    ...buildSize.map((size, axis) => (size ?? 0) / (modelSizes[axis] ?? Infinity)),
  )
  const scaledModelHeight = (modelSizes[2] ?? 0) * factor
  return isPrintableSize(scaledModelHeight) ? scaledModelHeight : null
}
