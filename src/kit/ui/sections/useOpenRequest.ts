import { useEffect, useEffectEvent, type RefObject } from 'react'
import { scrollMotion } from '../../motion/index.ts'
import { unfoldAround } from '../../page/unfoldAround.ts'

/** Expands a part of a panel and scrolls it into view each time `request` increases. */
export function useOpenRequest(
  request: number | undefined,
  part: RefObject<HTMLElement | null>,
  open: () => void,
): void {
  const answer = useEffectEvent(open)
  useEffect(() => {
    if (!request) return undefined
    answer()
    // Wait until the expanded content and the panel around it are rendered.
    const frame = requestAnimationFrame(() => {
      unfoldAround(part.current)
      const heading = part.current?.querySelector<HTMLElement>('summary, h3')
      heading?.focus({ preventScroll: true })
      part.current?.scrollIntoView({ behavior: scrollMotion() })
    })
    return () => cancelAnimationFrame(frame)
  }, [request, part])
}

/**
 * For messages that follow a click: `ref={bringIntoView}` scrolls them into view when they appear.
 */
export function bringIntoView(part: Element | null) {
  if (!part) return
  unfoldAround(part)
  part.scrollIntoView({ block: 'nearest', behavior: scrollMotion() })
}
