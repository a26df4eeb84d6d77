const REDUCED = '(prefers-reduced-motion: reduce)'

export const prefersReducedMotion = (): boolean => window.matchMedia(REDUCED).matches

/**
 * Returns whether to scroll smoothly, which depends on the user's setting for reduced motion. Use
 * this whenever code scrolls: `part.scrollIntoView({ behavior: getScrollBehavior() })`.
 */
export const getScrollBehavior = (): ScrollBehavior =>
  prefersReducedMotion() ? 'instant' : 'smooth'

/**
 * Whether an element can be animated: the browser supports it, and the user hasn't turned on
 * reduced motion. Otherwise, changes are displayed immediately.
 */
export const canAnimate = (element: Element): boolean =>
  'animate' in element && !prefersReducedMotion()

/**
 * Calls `callback` when the user turns on reduced motion, until the returned function is called.
 */
export function onReducedMotionEnabled(callback: () => void): () => void {
  const query = window.matchMedia(REDUCED)
  const onChange = () => {
    if (query.matches) callback()
  }
  query.addEventListener('change', onChange)
  return () => query.removeEventListener('change', onChange)
}

export const HEIGHT_TIMING = { duration: 220, easing: 'ease-in-out' } as const

export type MenuDirection = 'up' | 'left' | 'right' | 'none'

const OFFSETS: Record<MenuDirection, string> = {
  up: 'translateY(16px)',
  left: 'translateX(-24px)',
  right: 'translateX(24px)',
  none: 'translate(0px, 0px)',
}

export const MENU_MOTION = {
  offset: (direction: MenuDirection) => OFFSETS[direction],
  timing: { duration: 220, easing: 'cubic-bezier(.22,.61,.36,1)' },
} as const
