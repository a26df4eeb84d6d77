import { useLayoutEffect, useRef, type ReactNode } from 'react'
import { canAnimate } from '../../../kit/motion/index.ts'

interface EntryRevealProps {
  entryKey: string
  /**
   * Time at which this device sent the message or, for an answer, its question. Undefined for all
   * other messages, which aren't animated.
   */
  enteredAt: number | undefined
  children: ReactNode
}

const MAX_KEYS = 512
const MAX_ANIMATION_AGE_MS = 2000
const REVEALED_ENTRY_KEYS = new Set<string>()

const SLIDE_IN = [
  { opacity: 0, transform: 'translateY(28px)' },
  { opacity: 1, transform: 'none' },
]
const TIMING = { duration: 380, easing: 'cubic-bezier(.2,.75,.25,1)' }

/** Animates a newly sent message as it slides into view. Each message is only animated once. */
export function EntryReveal({ entryKey, enteredAt, children }: EntryRevealProps) {
  const element = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const entry = element.current
    if (!entry || !enteredAt || !isRecentEnoughToAnimate(enteredAt)) return undefined
    if (REVEALED_ENTRY_KEYS.has(entryKey) || !canAnimate(entry)) return undefined
    return revealWhenVisible(entry, enteredAt, () => rememberRevealedKey(entryKey))
  }, [entryKey, enteredAt])
  return (
    <div className="qv-chat-message" ref={element}>
      {children}
    </div>
  )
}

/** Waits until a new message is visible, then animates it. Returns a function that cancels both. */
function revealWhenVisible(
  entry: HTMLElement,
  enteredAt: number,
  onRevealed: () => void,
): () => void {
  let animation: Animation | null = null
  const revealWhenVisibleOrOverdue = () => {
    const isVisible = isInViewport(entry)
    if (!isVisible && isRecentEnoughToAnimate(enteredAt)) {
      frame = requestAnimationFrame(revealWhenVisibleOrOverdue)
      return
    }
    entry.style.opacity = ''
    onRevealed()
    if (isVisible) animation = entry.animate(SLIDE_IN, TIMING)
  }
  entry.style.opacity = '0'
  let frame = requestAnimationFrame(revealWhenVisibleOrOverdue)
  return () => {
    cancelAnimationFrame(frame)
    animation?.cancel()
    entry.style.opacity = ''
  }
}

const isRecentEnoughToAnimate = (time: number) => Date.now() - time < MAX_ANIMATION_AGE_MS

function isInViewport(entry: HTMLElement): boolean {
  const { width, height, top, bottom } = entry.getBoundingClientRect()
  const isRendered = getComputedStyle(entry).visibility === 'visible' && width > 0 && height > 0
  return isRendered && bottom > 0 && top < window.innerHeight
}

function rememberRevealedKey(key: string): void {
  REVEALED_ENTRY_KEYS.add(key)
  const [oldest] = REVEALED_ENTRY_KEYS
  if (REVEALED_ENTRY_KEYS.size > MAX_KEYS && oldest !== undefined)
    REVEALED_ENTRY_KEYS.delete(oldest)
}
