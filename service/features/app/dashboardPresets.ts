/** Relative widths of the boxes in each row of a dashboard layout. */
const ROWS: Readonly<Record<string, readonly (readonly number[])[]>> = {
  basic: [[1], [1, 1, 1], [1, 1, 1]],
  'simple-updates': [[1], [2, 1]],
  'keep-me-on-time': [
    [1, 2],
    [1, 2],
  ],
  'i-am-here-to-work': [
    [1, 1, 1, 1],
    [2, 1, 1],
    [1, 1, 2],
  ],
  none: [],
  'quick-actions': [
    [1, 1, 1],
    [1, 1, 1],
    [1, 1, 1],
  ],
}

/**
 * All sizes are in the units of the SVG's view box. The boxes fill the area below TOP and keep
 * EDGE free at the left, right and bottom.
 */
const WIDTH = 512
const HEIGHT = 329
const GAP = 10
const EDGE = 28
const TOP = 84

/** Draws a simplified picture of a dashboard layout. */
export function drawDashboardPreview(presetName: string): string {
  // An unknown name gives no rows, so the picture holds just the two title bars.
  const rows = ROWS[presetName] ?? []
  const rowHeight = (HEIGHT - TOP - EDGE - GAP * (rows.length - 1)) / rows.length
  const boxes = rows.flatMap((row, index) => {
    // For the row [2, 1] a unit is (512 - 56 - 10) / 3, about 148.7. The boxes are then about
    // 297.3 and 148.7 wide, and the second one ends at 484, which is WIDTH - EDGE.
    const unitWidth =
      (WIDTH - 2 * EDGE - GAP * (row.length - 1)) / row.reduce((sum, it) => sum + it, 0)
    let x = EDGE
    return row.map((parts) => {
      const width = parts * unitWidth
      const y = TOP + index * (rowHeight + GAP)
      const box = `<rect x="${x}" y="${y}" width="${width}" height="${rowHeight}" rx="6" fill="#3a3461"/><rect x="${x + 10}" y="${y + 10}" width="${width / 2}" height="6" rx="3" fill="#f57f32"/><rect x="${x + 10}" y="${y + 24}" width="${width - 20}" height="5" rx="2" fill="#544d80"/>`
      x += width + GAP
      return box
    })
  })
  // Without boxes, the title bars move to the middle of the picture, at 134.5.
  const top = rows.length === 0 ? HEIGHT / 2 - 30 : 26
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}" width="${WIDTH}" height="${HEIGHT}">` +
    `<rect width="${WIDTH}" height="${HEIGHT}" fill="#2e2751"/>` +
    `<rect x="146" y="${top}" width="220" height="14" rx="7" fill="#fff"/>` +
    `<rect x="186" y="${top + 24}" width="140" height="8" rx="4" fill="#c3bde3"/>${boxes.join('')}</svg>`
  )
}
