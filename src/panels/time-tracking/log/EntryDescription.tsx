import { useCallback, useState } from 'react'
import { scrollOpenedElementIntoView } from '../../../kit/motion/index.ts'
import { HintText } from '../../../kit/ui/index.ts'
import { RowOpenButton } from '../../../kit/ui/lists/RowOpenButton.tsx'

/** The description of a time entry on one line. If it doesn't fit, a click expands it. */
export function EntryDescription({ text }: { text: string }) {
  const [isTruncated, setTruncated] = useState(false)
  const [isExpanded, setExpanded] = useState(false)
  const ref = useCallback(
    (line: HTMLElement | null) => {
      if (!line) return undefined
      if (isExpanded) return scrollOpenedElementIntoView(line)
      const updateIsTruncated = () =>
        setTruncated(getTextWidth(line) > line.getBoundingClientRect().width)
      updateIsTruncated()
      // Observe the width of the text, which also changes when the page is translated or a font
      // loads late.
      const observer = new ResizeObserver(updateIsTruncated)
      observer.observe(line)
      return () => observer.disconnect()
    },
    [isExpanded],
  )
  return (
    <HintText as="div" className="qv-time-description">
      <RowOpenButton
        onOpen={isTruncated ? () => setExpanded(!isExpanded) : undefined}
        expanded={isExpanded}
      >
        <span ref={ref}>{text}</span>
      </RowOpenButton>
    </HintText>
  )
}

/**
 * Returns the exact width of the text. `scrollWidth` is rounded, so a text that is cut off by half
 * a pixel wouldn't count as truncated.
 */
function getTextWidth(line: HTMLElement): number {
  const text = document.createRange()
  text.selectNodeContents(line)
  return text.getBoundingClientRect().width
}
