import { useLayoutEffect, useRef } from 'react'

/** A single line of text. If it's too long, it scrolls while it's hovered or focused. */
export function MarqueeTitle({ text }: { text: string }) {
  const line = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => {
    const outer = line.current
    if (!outer) return undefined
    const updateOverflowStyles = () => setMarqueeStyles(outer)
    updateOverflowStyles()
    const watcher = new ResizeObserver(updateOverflowStyles)
    watcher.observe(outer)
    return () => watcher.disconnect()
  }, [text])
  return (
    <span
      ref={line}
      className="qv-marquee-title"
      title={text}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- keyboard users need focus to read all of it
      tabIndex={0}
      onPointerEnter={({ currentTarget }) => setMarqueeStyles(currentTarget)}
    >
      <span>{text}</span>
    </span>
  )
}

function setMarqueeStyles(outer: HTMLElement): void {
  const inner = outer.firstElementChild
  const overflow = Math.max(0, (inner?.scrollWidth ?? 0) - outer.clientWidth)
  outer.dataset['overflow'] = String(overflow > 1)
  outer.style.setProperty('--wb-title-distance', `${-overflow}px`)
  outer.style.setProperty('--wb-title-duration', `${Math.max(3, overflow / 32 + 2)}s`)
}
