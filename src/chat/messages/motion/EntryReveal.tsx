import { useLayoutEffect, useRef, type ReactNode } from 'react'
import { canAnimate } from '../../../kit/motion/index.ts'

interface EntryRevealProps {
  entryKey: string
  /** When this device sent the message. Other messages aren't animated. */
  enteredAt: number | undefined
  children: ReactNode
}

const MAX_KEYS = 512
const NEWS_MS = 2000
const REVEALED_ENTRY_KEYS = new Set<string>()

const RISE = [
  { opacity: 0, transform: 'translateY(28px)' },
  { opacity: 1, transform: 'none' },
]
const TIMING = { duration: 380, easing: 'cubic-bezier(.2,.75,.25,1)' }

/** Slides a message into place that has just been sent, once. */
export function EntryReveal({ entryKey, enteredAt, children }: EntryRevealProps) {
  const element = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const entry = element.current
    if (!entry || !enteredAt || !isNews(enteredAt)) return undefined
    if (REVEALED_ENTRY_KEYS.has(entryKey) || !canAnimate(entry)) return undefined
    return reveal(entry, enteredAt, () => remember(entryKey))
  }, [entryKey, enteredAt])
  return (
    <div className="qv-chat-message" ref={element}>
      {children}
    </div>
  )
}

/** Waits until the entry is visible, then animates it. Returns a function that cancels both. */
function reveal(entry: HTMLElement, enteredAt: number, onRevealed: () => void): () => void {
  let rising: Animation | null = null
  const show = () => {
    const canBeSeen = isInSight(entry)
    if (!canBeSeen && isNews(enteredAt)) {
      frame = requestAnimationFrame(show)
      return
    }
    entry.style.opacity = ''
    onRevealed()
    if (canBeSeen) rising = entry.animate(RISE, TIMING)
  }
  entry.style.opacity = '0'
  let frame = requestAnimationFrame(show)
  return () => {
    cancelAnimationFrame(frame)
    rising?.cancel()
    entry.style.opacity = ''
  }
}

const isNews = (time: number) => Date.now() - time < NEWS_MS

function isInSight(entry: HTMLElement): boolean {
  const { width, height, top, bottom } = entry.getBoundingClientRect()
  const isDrawn = getComputedStyle(entry).visibility === 'visible' && width > 0 && height > 0
  return isDrawn && bottom > 0 && top < window.innerHeight
}

function remember(key: string): void {
  REVEALED_ENTRY_KEYS.add(key)
  const [oldest] = REVEALED_ENTRY_KEYS
  if (REVEALED_ENTRY_KEYS.size > MAX_KEYS && oldest !== undefined)
    REVEALED_ENTRY_KEYS.delete(oldest)
}
