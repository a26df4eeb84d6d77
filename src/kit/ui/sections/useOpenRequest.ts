import { useEffect, useEffectEvent, type RefObject } from 'react'
import { getScrollBehavior } from '../../motion/index.ts'
import { expandAncestors } from '../../page/expandAncestors.ts'

/** Expands a part of a panel and scrolls it into view each time `request` increases. */
export function useOpenRequest(
  request: number | undefined,
  part: RefObject<HTMLElement | null>,
  open: () => void,
): void {
  const openLatest = useEffectEvent(open)
  useEffect(() => {
    if (!request) return undefined
    openLatest()
    // Wait until the expanded content and the panel around it are rendered.
    const frame = requestAnimationFrame(() => {
      expandAncestors(part.current)
      const heading = part.current?.querySelector<HTMLElement>('summary, h3')
      heading?.focus({ preventScroll: true })
      part.current?.scrollIntoView({ behavior: getScrollBehavior() })
    })
    return () => cancelAnimationFrame(frame)
  }, [request, part])
}

/**
 * Scrolls an element into view, and expands the sections around it. Use it for messages that appear
 * after a click: `ref={bringIntoView}`.
 */
export function bringIntoView(part: Element | null) {
  if (!part) return
  expandAncestors(part)
  part.scrollIntoView({ block: 'nearest', behavior: getScrollBehavior() })
}
