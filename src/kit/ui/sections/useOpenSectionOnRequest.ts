import { useEffect, useEffectEvent, type RefObject } from 'react'
import { getScrollBehavior } from '../../motion/index.ts'
import { expandAncestorDetails } from '../../page/expandAncestorDetails.ts'

/** Expands a part of a panel and scrolls it into view each time `requestNumber` increases. */
export function useOpenSectionOnRequest(
  requestNumber: number | undefined,
  sectionElement: RefObject<HTMLElement | null>,
  open: () => void,
): void {
  const openLatest = useEffectEvent(open)
  useEffect(() => {
    if (!requestNumber) return undefined
    openLatest()
    // Wait until the expanded content and the panel around it are rendered.
    const frame = requestAnimationFrame(() => {
      expandAncestorDetails(sectionElement.current)
      const heading = sectionElement.current?.querySelector<HTMLElement>('summary, h3')
      heading?.focus({ preventScroll: true })
      sectionElement.current?.scrollIntoView({ behavior: getScrollBehavior() })
    })
    return () => cancelAnimationFrame(frame)
  }, [requestNumber, sectionElement])
}

/**
 * Scrolls an element into view, and expands the sections around it. Use it for messages that appear
 * after a click: `ref={expandAncestorsAndScroll}`.
 */
export function expandAncestorsAndScroll(element: Element | null) {
  if (!element) return
  expandAncestorDetails(element)
  element.scrollIntoView({ block: 'nearest', behavior: getScrollBehavior() })
}
