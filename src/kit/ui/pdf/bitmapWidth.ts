const MAX_WIDTH = 4096
const MAX_PIXELS = 8_000_000

/**
 * Returns how many pixels wide a PDF page is rendered: the preferred width, unless the image would
 * take more memory than phones have.
 */
export function limitPageBitmapWidth(
  preferredWidth: number,
  page: { width: number; height: number },
): number {
  return Math.min(preferredWidth, MAX_WIDTH, Math.sqrt((MAX_PIXELS * page.width) / page.height))
}
