import { useCallback, useEffect, useLayoutEffect, type RefObject } from 'react'
import { useComposerStore } from './useComposer.ts'

/** Taller than one line and a half. */
const EXPANDED = 64

/** The field grows with its text, up to a part of the window. */
export function useFittedHeight(field: RefObject<HTMLTextAreaElement | null>, text: string): void {
  const composer = useComposerStore()
  const fit = useCallback(() => {
    if (field.current) composer.setExpanded(fitHeight(field.current) > EXPANDED)
  }, [composer, field])
  useLayoutEffect(fit, [fit, text])

  // A panel that opens beside it wraps the text anew.
  useEffect(() => {
    let width = 0
    let frame = 0
    const watcher = new ResizeObserver(([entry]) => {
      if (entry?.contentRect.width === width) return
      width = entry?.contentRect.width ?? 0
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(fit)
    })
    if (field.current) watcher.observe(field.current)
    return () => {
      watcher.disconnect()
      cancelAnimationFrame(frame)
    }
  }, [field, fit])
}

function fitHeight(field: HTMLTextAreaElement): number {
  const limit = Math.min(Math.max(0.4 * window.innerHeight, 120), 300)
  const needed = field.value.length > LONG ? limit + 1 : measure(field)
  const height = Math.min(needed, limit)
  field.style.height = `${height}px`
  field.style.overflowY = needed > limit ? 'auto' : 'hidden'
  return height
}

/** No field shows so much without scrolling, and measuring it takes long. */
const LONG = 8000

/** The frame keeps its height meanwhile, else the messages above it would jump. */
function measure(field: HTMLTextAreaElement): number {
  const { parentElement: frame } = field
  if (frame) frame.style.height = `${frame.offsetHeight}px`
  field.style.height = '0'
  const { scrollHeight } = field
  if (frame) frame.style.height = ''
  return scrollHeight
}
