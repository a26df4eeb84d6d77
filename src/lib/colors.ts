/** Whether the value is a hex color: "#" with 3, 4, 6 or 8 hex digits. */
export const isHexColor = (value: unknown): value is string =>
  typeof value === 'string' && /^#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.test(value)

/** Expands short colors: "#abc" becomes "#aabbcc". */
const expandShortHex = (color: string) =>
  color.length < 6 ? color.replace(/[\da-f]/gi, '$&$&') : color

/**
 * Returns the red, green and blue of a hex color, from 0 to 255. Ignores its transparency. Null if
 * the color is invalid.
 */
export function hexToRgb(value: string): [red: number, green: number, blue: number] | null {
  if (!isHexColor(value)) return null
  const digits = expandShortHex(value)
  const parseHexByte = (startIndex: number) =>
    Number.parseInt(digits.slice(startIndex, startIndex + 2), 16)
  return [parseHexByte(1), parseHexByte(3), parseHexByte(5)]
}

/** Returns a hex color unchanged, or null if it is invalid or transparent. */
export function opaqueHexColor(value: string | null | undefined): string | null {
  const color = value?.trim() ?? ''
  return isHexColor(color) && /^(?:ff)?$/i.test(expandShortHex(color).slice(7)) ? color : null
}

/**
 * Converts a hex color to "#rrggbb", the only format that color inputs accept. Uses `fallback` if
 * the value is invalid.
 */
export const toHexRgb = (value: unknown, fallback: string): string =>
  expandShortHex((isHexColor(value) ? value : fallback).toLowerCase()).slice(0, 7)

/** Returns the opacity of a color, from 0 to 100. */
export function hexAlphaPercent(value: unknown, fallback: string): number {
  const alpha = expandShortHex(isHexColor(value) ? value : fallback).slice(7)
  return alpha ? Math.round((Number.parseInt(alpha, 16) / 255) * 100) : 100
}

/** Returns the color with this opacity, from 0 to 100. */
export function withHexAlphaPercent(color: string, percent: number): string {
  const opaque = color.slice(0, 7).toLowerCase()
  if (percent >= 100) return opaque
  const alpha = Math.min(255, Math.max(0, Math.round((percent / 100) * 255)))
  return opaque + alpha.toString(16).padStart(2, '0')
}

/** Returns the contrast between two colors, from 1 to 21. Small text needs at least 4.5. */
export function contrastRatio(a: string, b: string): number | null {
  const [first, second] = [hexToRgb(a), hexToRgb(b)]
  if (!first || !second) return null
  const [darker = 0, lighter = 0] = [getLuminance(first), getLuminance(second)].toSorted(
    (x, y) => x - y,
  )
  return (lighter + 0.05) / (darker + 0.05)
}

function getLuminance(rgb: [number, number, number]): number {
  const [red, green, blue] = rgb.map((byte) => {
    const channel = byte / 255
    return channel <= 0.03928 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4
  }) as [number, number, number]
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}
