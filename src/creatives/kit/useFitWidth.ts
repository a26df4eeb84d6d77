import { useEffect, useState, type RefObject } from 'react'

/**
 * Space to leave around a displayed page, in pixels: the sum of both sides, horizontally and
 * vertically.
 */
const MARGINS = 32

/**
 * Returns the width at which a page of this size fits completely into `container`. Null until the
 * container has been measured.
 */
export function useFitWidth(
  container: RefObject<HTMLElement | null>,
  width: number,
  height: number,
  enabled = true,
): number | null {
  const [size, setSize] = useState<{ width: number; height: number } | null>(null)
  useEffect(() => {
    const element = container.current
    if (!enabled || !element) return undefined
    const watcher = new ResizeObserver(() =>
      setSize({ width: element.clientWidth, height: element.clientHeight }),
    )
    watcher.observe(element)
    return () => watcher.disconnect()
  }, [container, enabled])
  if (!size?.width || !size.height) return null
  return Math.max(1, Math.min(size.width - MARGINS, ((size.height - MARGINS) * width) / height))
}
