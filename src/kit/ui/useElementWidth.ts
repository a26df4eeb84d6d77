import { useCallback, useState } from 'react'

/**
 * The width of an element, for what a container query can't do: `<div ref={ref}>`. Until the
 * element is mounted, it is the width of the window.
 */
export function useElementWidth<Box extends Element = HTMLDivElement>() {
  const [width, setWidth] = useState(() => window.innerWidth)
  const ref = useCallback((element: Box | null) => {
    if (!element) return undefined
    // A hidden element has no width. Keep the last one, because otherwise the user would briefly
    // see its narrowest form when it reappears.
    const updateWidth = () => setWidth((lastWidth) => element.clientWidth || lastWidth)
    updateWidth()
    const watcher = new ResizeObserver(updateWidth)
    watcher.observe(element)
    return () => watcher.disconnect()
  }, [])
  return { ref, width }
}
