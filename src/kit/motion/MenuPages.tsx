/*
 * Slides in a new page of a menu and animates the outer frame to the height of that page. A layout
 * effect without dependencies runs after each render: it fits the height first, then slides the
 * content if the page differs from the last one. A `ResizeObserver` fits the height when the
 * content changes size by itself. Both paths share the height ref, and no new animation starts
 * while `active` is false.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useRef, type ReactNode } from 'react'
import { canAnimate, MENU_MOTION, onReducedMotionEnabled } from './timing.ts'

interface MenuPagesProps {
  page: string
  /**
   * Level of this page in the menu: 0 for the first page, 1 for the pages below it. Deeper pages
   * slide in from the right.
   */
  depth: number
  active: boolean
  children: ReactNode
}

/** The content of a menu with several pages, which slides between them and adapts its height. */
export function MenuPages({ page, depth, active, children }: MenuPagesProps) {
  const outer = useRef<HTMLDivElement>(null)
  const inner = useRef<HTMLDivElement>(null)
  const height = useRef<{ now?: number; motion?: Animation }>({})
  const slide = useRef<{ page: string; depth: number; motion?: Animation }>({ page, depth })

  const fitHeightToPage = useEffectEvent(() => {
    const frame = outer.current
    const next = inner.current?.getBoundingClientRect().height
    const { now, motion } = height.current
    if (!active || !frame || next === undefined) return
    // The layout effect and the observer can report the same height. The second call ends here, so
    // it doesn't restart the animation.
    if (now !== undefined && Math.abs(next - now) < 0.5) return
    // Measure the frame before `cancel()`: if a change from 200 to 300 pixels is interrupted at
    // 240, the next animation starts at 240.
    const start = motion?.playState === 'running' ? frame.getBoundingClientRect().height : now
    motion?.cancel()
    frame.style.height = ''
    height.current = { now: next }
    // The first measurement has no earlier height to start from, so it is only stored.
    if (start === undefined || !canAnimate(frame)) return
    frame.style.height = `${next}px`
    const newAnimation = frame.animate({ height: [`${start}px`, `${next}px`] }, MENU_MOTION.timing)
    height.current.motion = newAnimation
    newAnimation.finished.then(
      () => {
        // Without a fixed height, the frame follows its content again. A newer animation keeps its
        // own value.
        if (height.current.motion === newAnimation) frame.style.height = ''
      },
      () => {},
    )
  })

  useLayoutEffect(() => {
    fitHeightToPage()
    const last = slide.current
    const block = inner.current
    if (!active || !block || last.page === page) return
    last.motion?.cancel()
    slide.current = { page, depth }
    if (!canAnimate(block)) return
    // From depth 0 to 1, the page enters from the right. From 1 to 0, or at equal depth, it enters
    // from the left.
    const shift = depth > last.depth ? 16 : -16
    slide.current.motion = block.animate(
      [
        { opacity: 0, transform: `translateX(${shift}px)` },
        { opacity: 1, transform: 'none' },
      ],
      MENU_MOTION.timing,
    )
  })

  useEffect(() => {
    const watcher = new ResizeObserver(() => fitHeightToPage())
    if (inner.current) watcher.observe(inner.current)
    const stopWatching = onReducedMotionEnabled(() => {
      height.current.motion?.finish()
      slide.current.motion?.finish()
    })
    return () => {
      watcher.disconnect()
      stopWatching()
    }
  }, [])

  return (
    <div ref={outer} data-qv-menu-pages="" style={{ overflow: 'hidden' }}>
      <div ref={inner} data-qv-menu-page={page}>
        {children}
      </div>
    </div>
  )
}
