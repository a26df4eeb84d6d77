import { useEffect, useState, type RefObject } from 'react'
import { useIsPrinting } from '../../page/printing.ts'

/**
 * Returns whether an element has been in view, or within a `margin` around it ("100px"). Also true
 * while the page is being printed.
 */
export function useHasBeenVisible(element: RefObject<HTMLElement | null>, margin = '0px'): boolean {
  const isPrinting = useIsPrinting()
  const [hasBeenVisible, setHasBeenVisible] = useState(!('IntersectionObserver' in globalThis))
  useEffect(() => {
    if (hasBeenVisible || !element.current) return undefined
    const watcher = new IntersectionObserver(
      (entries) => {
        if (entries.some((entry) => entry.isIntersecting)) setHasBeenVisible(true)
      },
      { rootMargin: margin },
    )
    watcher.observe(element.current)
    return () => watcher.disconnect()
  }, [hasBeenVisible, element, margin])
  return hasBeenVisible || isPrinting
}
