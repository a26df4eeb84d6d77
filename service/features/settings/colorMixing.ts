import { hexToRgb } from '../../../src/lib/colors.ts'

/** Mixes two colors. `topShare` is the proportion of the first one, from 0 to 1. */
export function blendColors(topColor: string, topShare: number, bottomColor: string): string {
  const below = hexToRgb(bottomColor) ?? [0, 0, 0]
  const mixedRgbValues = (hexToRgb(topColor) ?? [0, 0, 0]).map((byte, index) =>
    Math.round(byte * topShare + below[index]! * (1 - topShare)),
  )
  return `#${mixedRgbValues.map((byte) => byte.toString(16).padStart(2, '0')).join('')}`
}

/** Returns the opaque color that users see where a translucent color covers an opaque one. */
export const toOpaqueColor = (color: string, backgroundColor: string): string =>
  blendColors(color, Number.parseInt(color.slice(7) || 'ff', 16) / 255, backgroundColor)
