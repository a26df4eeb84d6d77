import { useCallback, useEffect, useLayoutEffect, type RefObject } from 'react'
import { measureTextHeight, getHeightAboveKeyboard } from '../../kit/ui/index.ts'
import { useComposerStore } from './useComposer.ts'

/** Height above which the text field counts as expanded: one and a half lines, in pixels. */
const EXPANDED_HEIGHT = 64

/** The text field can always grow to this height, in pixels, even on very low screens. */
const MIN_MAX_HEIGHT = 64

/** Height of the header and of the buttons below the field, in pixels. */
const SURROUNDING_HEIGHT = 140

/**
 * Number of characters from which a text always exceeds the maximum height of the text field. The
 * height of such a text isn't measured, because that would be slow.
 */
const LONG_TEXT_LENGTH = 8000

/** Adapts the height of the text field to its text, up to a part of the visible viewport. */
export function useAutoHeight(field: RefObject<HTMLTextAreaElement | null>, text: string): void {
  const composer = useComposerStore()
  const updateHeight = useCallback(() => {
    if (field.current) composer.setExpanded(resizeFieldToText(field.current) > EXPANDED_HEIGHT)
  }, [composer, field])
  useLayoutEffect(updateHeight, [updateHeight, text])

  // Update the height when the field gets wider or narrower, because the text wraps differently,
  // and when an on-screen keyboard reduces the available height.
  useEffect(() => {
    const view = window.visualViewport
    let width = 0
    let frame = 0
    const watcher = new ResizeObserver(([entry]) => {
      if (entry?.contentRect.width === width) return
      width = entry?.contentRect.width ?? 0
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(updateHeight)
    })
    if (field.current) watcher.observe(field.current)
    view?.addEventListener('resize', updateHeight)
    return () => {
      view?.removeEventListener('resize', updateHeight)
      watcher.disconnect()
      cancelAnimationFrame(frame)
    }
  }, [field, updateHeight])
}

function resizeFieldToText(field: HTMLTextAreaElement): number {
  const visibleHeight = getHeightAboveKeyboard()
  const preferredMaxHeight = Math.min(Math.max(0.4 * visibleHeight, 120), 300)
  const maxHeight = Math.min(
    preferredMaxHeight,
    Math.max(visibleHeight - SURROUNDING_HEIGHT, MIN_MAX_HEIGHT),
  )
  const isTooLongToMeasure = field.value.length > LONG_TEXT_LENGTH
  const textHeight = isTooLongToMeasure ? Infinity : measureTextHeight(field)
  const fittedHeight = Math.min(textHeight, maxHeight)
  field.style.height = `${fittedHeight}px`
  field.style.overflowY = textHeight > maxHeight ? 'auto' : 'hidden'
  return fittedHeight
}
