export type RowKey = string | number

export interface RenderedRow {
  key: RowKey
  element: Element
}

/** Heights of the rows of a long list, in pixels. */
export interface RowHeights {
  /** The heights of the rows that have been rendered so far. */
  measured: ReadonlyMap<RowKey, number>
  /** The assumed height of all other rows. */
  assumed: number
}

export const NO_MEASURED_HEIGHTS: RowHeights = { measured: new Map(), assumed: 50 }

export const getRowHeight = ({ measured, assumed }: RowHeights, key: RowKey): number =>
  measured.get(key) ?? assumed

/** Adds the heights of the rendered rows. Returns the same object if no height has changed. */
export function measureRows(heights: RowHeights, rows: readonly RenderedRow[]): RowHeights {
  const changes = new Map<RowKey, number>()
  for (const { key, element } of rows) {
    const { height } = element.getBoundingClientRect()
    // While the list is hidden, the height is 0.
    if (height && height !== heights.measured.get(key)) changes.set(key, height)
  }
  if (changes.size === 0) return heights
  // Calculate the average only once. Otherwise, the height of the list would change with each new
  // row.
  const isFirstMeasurement = heights.measured.size === 0
  return {
    measured: new Map([...heights.measured, ...changes]),
    assumed: isFirstMeasurement ? getAverage([...changes.values()]) : heights.assumed,
  }
}

const getAverage = (numbers: readonly number[]) =>
  numbers.reduce((sum, number) => sum + number, 0) / numbers.length
