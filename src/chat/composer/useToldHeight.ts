import { useLayoutEffect, type RefObject } from 'react'

const VARIABLE = '--qv-composer-height'

/** Notices lie above the composer, however much it holds. */
export function useToldHeight(element: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const { current: composer } = element
    if (!composer) return undefined
    const { style } = document.documentElement
    const watcher = new ResizeObserver(() =>
      style.setProperty(VARIABLE, `${composer.offsetHeight}px`),
    )
    watcher.observe(composer)
    return () => {
      watcher.disconnect()
      style.removeProperty(VARIABLE)
    }
  }, [element])
}
