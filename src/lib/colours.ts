/** "#" and 3, 4, 6 or 8 hex digits. */
const isHexColor = (value: string): boolean =>
  /^#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.test(value)

/** Red, green and blue as bytes; transparency is dropped. */
export function hexToRgb(value: string): [red: number, green: number, blue: number] | null {
  if (!isHexColor(value)) return null
  const digits = value.length < 6 ? value.replace(/[\da-f]/gi, '$&$&') : value
  const byte = (at: number) => Number.parseInt(digits.slice(at, at + 2), 16)
  return [byte(1), byte(3), byte(5)]
}

/** How well one colour reads on another, from 1 to 21: small text needs 4.5. */
export function contrastRatio(a: string, b: string): number | null {
  const [first, second] = [hexToRgb(a), hexToRgb(b)]
  if (!first || !second) return null
  const [darker = 0, lighter = 0] = [luminance(first), luminance(second)].toSorted((x, y) => x - y)
  return (lighter + 0.05) / (darker + 0.05)
}

function luminance(rgb: [number, number, number]): number {
  const [red, green, blue] = rgb.map((byte) => {
    const channel = byte / 255
    return channel <= 0.03928 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4
  }) as [number, number, number]
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}
