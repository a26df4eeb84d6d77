import { hexToRgb } from '../../../src/lib/colours.ts'

/** Mixes two colors. `share` is the proportion of the first one, from 0 to 1. */
export function blendColors(top: string, share: number, under: string): string {
  const below = hexToRgb(under) ?? [0, 0, 0]
  const bytes = (hexToRgb(top) ?? [0, 0, 0]).map((byte, index) =>
    Math.round(byte * share + below[index]! * (1 - share)),
  )
  return `#${bytes.map((byte) => byte.toString(16).padStart(2, '0')).join('')}`
}

/** Returns the opaque color that users see where a translucent color covers an opaque one. */
export const flattenColor = (colour: string, under: string): string =>
  blendColors(colour, Number.parseInt(colour.slice(7) || 'ff', 16) / 255, under)
