import { useLayoutEffect, useState, type RefObject } from 'react'
import { isPhoneWidth } from '../phoneWidth.ts'

/** Minimum width for the text and the buttons in one row, in pixels. */
const MIN_SINGLE_ROW_WIDTH = 600

/** Whether the text field has its own row, as on phones and next to a wide panel. */
export function useIsNarrow(element: RefObject<HTMLElement | null>): boolean {
  const [isNarrow, setNarrow] = useState(isPhoneWidth)
  useLayoutEffect(() => {
    const { current: composer } = element
    if (!composer) return undefined
    const updateIsNarrow = () =>
      setNarrow(isPhoneWidth() || composer.clientWidth < MIN_SINGLE_ROW_WIDTH)
    updateIsNarrow()
    const watcher = new ResizeObserver(updateIsNarrow)
    watcher.observe(composer)
    return () => watcher.disconnect()
  }, [element])
  return isNarrow
}
