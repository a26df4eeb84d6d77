import { useEffect, useRef } from 'react'
import { scrollMotion } from '../../../../kit/motion/index.ts'

/** The motion that opens something has ended by then. */
const OPENED_MS = 240

/** Brings what unfolds into view: `<div ref={useUnfolded(isOpen)}>`. New content in it counts too. */
export function useUnfolded(isOpen: boolean, content?: unknown) {
  const box = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!isOpen) return undefined
    const timer = setTimeout(() => bringIntoView(box.current), OPENED_MS)
    return () => clearTimeout(timer)
  }, [isOpen, content])
  return box
}

/** The same for each fold that somebody opens within: `ref={followFolds}`. */
export function followFolds(box: HTMLElement | null) {
  const ended = new AbortController()
  box?.addEventListener('toggle', showOpened, { capture: true, signal: ended.signal })
  return () => ended.abort()
}

function showOpened({ target }: Event): void {
  // Others are open from the beginning.
  if (!(target instanceof HTMLDetailsElement) || !target.contains(document.activeElement)) return
  setTimeout(() => target.open && bringIntoView(target), OPENED_MS)
}

const bringIntoView = (part: Element | null) =>
  part?.scrollIntoView({
    block: 'nearest',
    behavior: scrollMotion(),
  })
