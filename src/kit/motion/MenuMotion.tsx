import {
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  type ComponentProps,
} from 'react'
import { canAnimate, MENU_MOTION, onReducedMotion, type MenuDirection } from './timing.ts'

interface MenuMotionProps extends ComponentProps<'div'> {
  open: boolean
  /** The side from which the menu appears. */
  direction: MenuDirection
  /** Called when the menu has disappeared and is no longer rendered. */
  onExited?: () => void
}

export function MenuMotion({
  open,
  direction,
  onExited,
  children,
  style,
  ...rest
}: MenuMotionProps) {
  const element = useRef<HTMLDivElement>(null)
  const animation = useRef<Animation | null>(null)
  const [present, setPresent] = useState(open)
  if (open && !present) setPresent(true)
  const exited = useEffectEvent(() => onExited?.())

  useLayoutEffect(() => {
    const block = element.current
    if (!block) return
    const away = { opacity: '0', transform: MENU_MOTION.offset(direction) }
    const there = { opacity: '1', transform: 'translate(0px, 0px)' }
    const { opacity, transform } = getComputedStyle(block)
    const start = animation.current ? { opacity, transform } : open ? away : there
    const end = open ? there : away

    animation.current?.cancel()
    animation.current = null
    Object.assign(block.style, end)
    const finish = () => {
      animation.current = null
      if (open) return
      setPresent(false)
      exited()
    }
    if (!canAnimate(block)) return finish()
    const moving = block.animate([start, end], MENU_MOTION.timing)
    animation.current = moving
    const finishIfNewest = () => animation.current === moving && finish()
    moving.finished.then(finishIfNewest, () => {})
  }, [open, direction])

  useEffect(() => {
    const stopWatching = onReducedMotion(() => animation.current?.finish())
    return () => {
      stopWatching()
      animation.current?.cancel()
      animation.current = null
    }
  }, [])

  if (!present) return null
  return (
    <div
      {...rest}
      ref={element}
      style={{ ...style, pointerEvents: open ? undefined : 'none' }}
      data-qv-menu-motion={direction}
      aria-hidden={open ? undefined : true}
      inert={!open}
    >
      {children}
    </div>
  )
}
