import { useLayoutEffect, useState, type RefObject } from 'react'
import { isPhoneWidth } from '../phoneWidth.ts'

/** Minimum width for the text and the buttons in one row, in pixels. */
const MIN_IN_ONE_ROW = 600

/** Whether the text field has its own row, as on phones and next to a wide panel. */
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
