/*
 * Fades and slides a menu in and out, and keeps it mounted until its exit has ended. Opening
 * renders the element first, and a layout effect then animates it before the browser paints.
 * Closing animates first, then unmounts the element and reports the exit. The running animation is
 * kept in a ref, so that a reversal can continue from what is on screen.
 */
import {
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  type ComponentProps,
} from 'react'
import { canAnimate, MENU_MOTION, onReducedMotionEnabled, type MenuDirection } from './timing.ts'

interface MenuMotionProps extends ComponentProps<'div'> {
  open: boolean
  /**
   * How the menu appears: "up" moves it up from slightly below, and "left" and "right" are the
   * sides from which it slides in.
   */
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
  const [isRendered, setRendered] = useState(open)
  // Setting the state during rendering makes React render again at once, so the element exists
  // when the layout effect runs.
  if (open && !isRendered) setRendered(true)
  const handleExited = useEffectEvent(() => onExited?.())

  useLayoutEffect(() => {
    const block = element.current
    if (!block) return
    const hiddenStyle = { opacity: '0', transform: MENU_MOTION.offset(direction) }
    const visibleStyle = { opacity: '1', transform: 'translate(0px, 0px)' }
    // Read these before `cancel()`, which drops the animated values. A menu closed while at
    // opacity 0.6 then fades from 0.6 to 0, without a jump to 1.
    const { opacity, transform } = getComputedStyle(block)
    const start = animation.current ? { opacity, transform } : open ? hiddenStyle : visibleStyle
    const end = open ? visibleStyle : hiddenStyle

    animation.current?.cancel()
    animation.current = null
    // The end state is set inline, so it also holds without an animation.
    Object.assign(block.style, end)
    const finishMenuAnimation = () => {
      animation.current = null
      if (open) return
      setRendered(false)
      handleExited()
    }
    if (!canAnimate(block)) return finishMenuAnimation()
    const newAnimation = block.animate([start, end], MENU_MOTION.timing)
    animation.current = newAnimation
    const finishMenuAnimationIfNewest = () => {
      if (animation.current === newAnimation) finishMenuAnimation()
    }
    // `cancel()` rejects `finished`, and the empty handler keeps that from being reported as an
    // unhandled rejection.
    newAnimation.finished.then(finishMenuAnimationIfNewest, () => {})
  }, [open, direction])

  useEffect(() => {
    const stopWatching = onReducedMotionEnabled(() => animation.current?.finish())
    return () => {
      stopWatching()
      animation.current?.cancel()
      animation.current = null
    }
  }, [])

  if (!isRendered) return null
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
