import { useLayoutEffect, useState, type RefObject } from 'react'
import { isPhoneWidth } from '../phoneWidth.ts'

/** In less, the buttons would leave no room for the text beside them. */
const MIN_IN_ONE_ROW = 600

/** On phones, and beside a wide panel, the text has a row to itself. */
export function useIsNarrow(element: RefObject<HTMLElement | null>): boolean {
  const [isNarrow, setNarrow] = useState(isPhoneWidth)
  useLayoutEffect(() => {
    const { current: composer } = element
    if (!composer) return undefined
    const measure = () => setNarrow(isPhoneWidth() || composer.clientWidth < MIN_IN_ONE_ROW)
    measure()
    const watcher = new ResizeObserver(measure)
    watcher.observe(composer)
    return () => watcher.disconnect()
  }, [element])
  return isNarrow
}
