import { useEffect, useState, type RefObject } from 'react'

/** Stays free around an artboard, on both sides together. */
const MARGINS = 32

/** The width at which an artboard is seen whole in a box; null until the box has been measured. */
export function useFitWidth(
  box: RefObject<HTMLElement | null>,
  width: number,
  height: number,
  enabled = true,
): number | null {
  const [size, setSize] = useState<{ width: number; height: number } | null>(null)
  useEffect(() => {
    const element = box.current
    if (!enabled || !element) return undefined
    const watcher = new ResizeObserver(() =>
      setSize({ width: element.clientWidth, height: element.clientHeight }),
    )
    watcher.observe(element)
    return () => watcher.disconnect()
  }, [box, enabled])
  if (!size?.width || !size.height) return null
  return Math.max(1, Math.min(size.width - MARGINS, ((size.height - MARGINS) * width) / height))
}
