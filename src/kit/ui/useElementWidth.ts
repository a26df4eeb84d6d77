import { useCallback, useState } from 'react'

/**
 * The width of an element, for what a container query can't do: `<div ref={ref}>`. It is the
 * window's until the element is there.
 */
export function useElementWidth<Box extends Element = HTMLDivElement>() {
  const [width, setWidth] = useState(() => window.innerWidth)
  const ref = useCallback((element: Box | null) => {
    if (!element) return undefined
    // Hidden it has none: whoever comes back would see it in its narrowest form for a moment.
    const measure = () => setWidth((known) => element.clientWidth || known)
    measure()
    const watcher = new ResizeObserver(measure)
    watcher.observe(element)
    return () => watcher.disconnect()
  }, [])
  return { ref, width }
}
