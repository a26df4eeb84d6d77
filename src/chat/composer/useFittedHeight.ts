import { useCallback, useEffect, useLayoutEffect, type RefObject } from 'react'
import { measureText, visibleHeight } from '../../kit/ui/index.ts'
import { useComposerStore } from './useComposer.ts'

/** The field counts as expanded above one and a half lines. In pixels. */
const EXPANDED = 64

/** Height of the header and of the buttons below the field, in pixels. */
const AROUND = 140

/** Adapts the height of the text field to its text, up to a part of the visible viewport. */
export function useFittedHeight(field: RefObject<HTMLTextAreaElement | null>, text: string): void {
  const composer = useComposerStore()
  const fit = useCallback(() => {
    if (field.current) composer.setExpanded(fitHeight(field.current) > EXPANDED)
  }, [composer, field])
  useLayoutEffect(fit, [fit, text])

  // The text wraps differently when a panel opens next to it, and an on-screen keyboard reduces the
  // available height.
  useEffect(() => {
    const view = window.visualViewport
    let width = 0
    let frame = 0
    const watcher = new ResizeObserver(([entry]) => {
      if (entry?.contentRect.width === width) return
      width = entry?.contentRect.width ?? 0
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(fit)
    })
    if (field.current) watcher.observe(field.current)
    view?.addEventListener('resize', fit)
    return () => {
      view?.removeEventListener('resize', fit)
      watcher.disconnect()
      cancelAnimationFrame(frame)
    }
  }, [field, fit])
}

function fitHeight(field: HTMLTextAreaElement): number {
  const height = visibleHeight()
  const most = Math.min(Math.max(0.4 * height, 120), 300)
  const limit = Math.min(most, Math.max(height - AROUND, EXPANDED))
  const needed = field.value.length > LONG ? limit + 1 : measureText(field)
  const fitted = Math.min(needed, limit)
  field.style.height = `${fitted}px`
  field.style.overflowY = needed > limit ? 'auto' : 'hidden'
  return fitted
}

/** Text of this length always needs scrolling, so skip the slow measurement. */
const LONG = 8000
