import { useLayoutEffect, useState, type RefObject } from 'react'
import { isPhoneWidth } from '../phoneWidth.ts'

/**
 * Minimum width of the composer, in pixels, for the text field and the buttons to fit in one row.
 */
const MIN_SINGLE_ROW_WIDTH = 600

/** Whether the text field has its own row, as on phones and next to a wide panel. */
export function useIsComposerNarrow(element: RefObject<HTMLElement | null>): boolean {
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
