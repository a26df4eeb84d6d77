const MAX_WIDTH = 4096
const MAX_PIXELS = 8_000_000

/**
 * Returns the width of a page's bitmap: as many pixels as the screen shows, unless that would take
 * more memory than phones have.
 */
export function getBitmapWidth(
  preferredWidth: number,
  page: { width: number; height: number },
): number {
  return Math.min(preferredWidth, MAX_WIDTH, Math.sqrt((MAX_PIXELS * page.width) / page.height))
}
