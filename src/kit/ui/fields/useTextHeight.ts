import { useEffect, useLayoutEffect, useRef } from 'react'

/** Where the browser has no `field-sizing`, a text area gets as high as its text by this. */
export function useTextHeight(text: string | null) {
  const area = useRef<HTMLTextAreaElement>(null)
  useLayoutEffect(() => fit(area.current), [text])

  // A fold that opens gives it a width, and beside a panel its text wraps anew.
  useEffect(() => {
    if (growsByItself() || !area.current) return undefined
    let width = 0
    const watcher = new ResizeObserver(([entry]) => {
      if (entry?.contentRect.width === width) return
      width = entry?.contentRect.width ?? 0
      fit(area.current)
    })
    watcher.observe(area.current)
    return () => watcher.disconnect()
  }, [])
  return area
}

const growsByItself = () => CSS.supports('field-sizing', 'content')

function fit(area: HTMLTextAreaElement | null): void {
  if (growsByItself() || !area) return
  const borders = area.offsetHeight - area.clientHeight
  area.style.height = `${measureText(area) + borders}px`
}

/** How high its whole text is. What is around it keeps its height meanwhile, else the page would jump. */
export function measureText(area: HTMLTextAreaElement): number {
  const { parentElement: frame } = area
  if (frame) frame.style.height = `${frame.offsetHeight}px`
  const { overflowY } = area.style
  // A scroll bar would take room from its lines.
  Object.assign(area.style, { height: '0', overflowY: 'hidden' })
  const { scrollHeight } = area
  area.style.overflowY = overflowY
  if (frame) frame.style.height = ''
  return scrollHeight
}
