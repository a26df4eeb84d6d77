import { useEffect, useEffectEvent, type RefObject } from 'react'
import { scrollMotion } from '../../motion/index.ts'
import { unfoldAround } from '../../page/unfoldAround.ts'

/** Opens a part of a panel and brings it into view each time `request` grows. */
export function useOpenRequest(
  request: number | undefined,
  part: RefObject<HTMLElement | null>,
  open: () => void,
): void {
  const answer = useEffectEvent(open)
  useEffect(() => {
    if (!request) return undefined
    answer()
    // What it shows when open has to be there, and so has the panel around it.
    const frame = requestAnimationFrame(() => {
      unfoldAround(part.current)
      const heading = part.current?.querySelector<HTMLElement>('summary, h3')
      heading?.focus({ preventScroll: true })
      part.current?.scrollIntoView({ behavior: scrollMotion() })
    })
    return () => cancelAnimationFrame(frame)
  }, [request, part])
}

/** For what answers a press: `ref={bringIntoView}` shows it as soon as it is there. */
export function bringIntoView(part: Element | null) {
  if (!part) return
  unfoldAround(part)
  part.scrollIntoView({ block: 'nearest', behavior: scrollMotion() })
}
