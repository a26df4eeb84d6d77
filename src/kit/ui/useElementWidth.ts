import { useCallback, useState } from 'react'

/**
 * Returns the width of an element in pixels, and a `ref` for the element. Use it where a CSS
 * container query isn't enough. Until the element is mounted, the width is that of the window.
 */
export function useElementWidth<Box extends Element = HTMLDivElement>() {
  const [width, setWidth] = useState(() => window.innerWidth)
  const ref = useCallback((element: Box | null) => {
    if (!element) return undefined
    // A hidden element has no width. Keep the last one, because otherwise the narrowest layout
    // would be visible for a moment when the element reappears.
    const updateWidth = () => setWidth((lastWidth) => element.clientWidth || lastWidth)
    updateWidth()
    const watcher = new ResizeObserver(updateWidth)
    watcher.observe(element)
    return () => watcher.disconnect()
  }, [])
  return { ref, width }
}
