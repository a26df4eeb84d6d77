import { useCallback, useState } from 'react'
import { showOpened } from '../../../kit/motion/index.ts'
import { Hint } from '../../../kit/ui/index.ts'
import { Opener } from '../../../kit/ui/lists/Opener.tsx'

/** A description on one line. If it doesn't fit, a click expands it. */
export function EntryDescription({ text }: { text: string }) {
  const [isCut, setCut] = useState(false)
  const [isExpanded, setExpanded] = useState(false)
  const ref = useCallback(
    (line: HTMLElement | null) => {
      if (!line) return undefined
      if (isExpanded) return showOpened(line)
      const measure = () => setCut(line.scrollWidth > line.clientWidth)
      measure()
      // The line is only as wide as its text, so this also notices translations and late fonts.
      const watcher = new ResizeObserver(measure)
      watcher.observe(line)
      return () => watcher.disconnect()
    },
    [isExpanded],
  )
  return (
    <Hint as="div" className="qv-time-description">
      <Opener onOpen={isCut ? () => setExpanded(!isExpanded) : undefined} expanded={isExpanded}>
        <span ref={ref}>{text}</span>
      </Opener>
    </Hint>
  )
}
