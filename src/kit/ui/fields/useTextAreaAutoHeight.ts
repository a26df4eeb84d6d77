import { useEffect, useLayoutEffect, useRef } from 'react'

/** Makes a text area as high as its text in browsers without `field-sizing`. */
export function useTextAreaAutoHeight(text: string | null) {
  const area = useRef<HTMLTextAreaElement>(null)
  useLayoutEffect(() => fitTextAreaHeight(area.current), [text])

  // Update the height when the width changes, for example because a collapsed section opens, or a
  // panel appears next to the text.
  useEffect(() => {
    if (supportsFieldSizing() || !area.current) return undefined
    let width = 0
    const watcher = new ResizeObserver(([entry]) => {
      if (entry?.contentRect.width === width) return
      width = entry?.contentRect.width ?? 0
      fitTextAreaHeight(area.current)
    })
    watcher.observe(area.current)
    return () => watcher.disconnect()
  }, [])
  return area
}

const supportsFieldSizing = () => CSS.supports('field-sizing', 'content')

function fitTextAreaHeight(area: HTMLTextAreaElement | null): void {
  if (supportsFieldSizing() || !area) return
  const borders = area.offsetHeight - area.clientHeight
  area.style.height = `${measureTextHeight(area) + borders}px`
}

/**
 * Returns the height that the text area needs to show its whole text. The parent's height is fixed
 * during the measurement, because the page would jump otherwise.
 */
export function measureTextHeight(area: HTMLTextAreaElement): number {
  const { parentElement: frame } = area
  if (frame) frame.style.height = `${frame.offsetHeight}px`
  const { overflowY } = area.style
  // Hide the scroll bar while measuring. It would leave less width for the text, which could then
  // wrap into more lines.
  Object.assign(area.style, { height: '0', overflowY: 'hidden' })
  const { scrollHeight } = area
  area.style.overflowY = overflowY
  if (frame) frame.style.height = ''
  return scrollHeight
}
