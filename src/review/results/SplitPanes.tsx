/*
 * Places two panes side by side and lets the pointer or the keyboard move the divider. Both ways
 * end in the same setter, which keeps the width in range, and CSS reads the result from a custom
 * property.
 */
import { useState, type CSSProperties, type KeyboardEvent, type ReactNode } from 'react'
import { startResizeDrag } from '../../lib/startResizeDrag.ts'
import { hasModifierKey } from '../../lib/keys.ts'

interface SplitPanesProps {
  /** The pane to show if there is only room for one. */
  visiblePane: 'findings' | 'document'
  results: ReactNode
  document: ReactNode
}

const MIN_WIDTH_PERCENT = 28
const MAX_WIDTH_PERCENT = 65

/**
 * Each entry maps the current width to the wanted one. The results may leave the range, because
 * the setter clamps them: ArrowLeft at 28 asks for 26 and stays at 28.
 */
const KEYS: Readonly<Record<string, (width: number) => number>> = {
  ArrowLeft: (width) => width - 2,
  ArrowRight: (width) => width + 2,
  Home: () => MIN_WIDTH_PERCENT,
  End: () => MAX_WIDTH_PERCENT,
}

/**
 * Two panes with a movable divider between them. Dragging the divider doesn't re-render the panes.
 */
export function SplitPanes({ visiblePane, results, document }: SplitPanesProps) {
  const [width, setWidth] = useState(39)
  // Rounds, then clamps: 41.6 becomes 42, and 80 becomes 65.
  const setPaneWidthPercent = (percent: number) =>
    setWidth(Math.min(MAX_WIDTH_PERCENT, Math.max(MIN_WIDTH_PERCENT, Math.round(percent))))
  const handleKeyDown = (event: KeyboardEvent) => {
    const step = KEYS[event.key]
    if (!step || hasModifierKey(event)) return
    // Stops the browser from also scrolling on the arrow keys, Home and End.
    event.preventDefault()
    setPaneWidthPercent(step(width))
  }
  return (
    <div
      className="qv-results-panes"
      data-shown={visiblePane}
      style={{ '--qv-results-width': `${width}%` } as CSSProperties}
    >
      {results}
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- a movable separator is a control */}
      <div
        role="separator"
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
        tabIndex={0}
        className="qv-results-divider"
        aria-label="Resize review results"
        aria-orientation="vertical"
        aria-valuenow={width}
        aria-valuemin={MIN_WIDTH_PERCENT}
        aria-valuemax={MAX_WIDTH_PERCENT}
        onKeyDown={handleKeyDown}
        onPointerDown={(event) => {
          // Measured once, when the drag starts. With a left edge of 100 and a width of 1000, an x
          // of 500 gives 40 percent.
          const box = event.currentTarget.parentElement?.getBoundingClientRect()
          if (box)
            startResizeDrag(
              event,
              (x) => setPaneWidthPercent((100 * (x - box.left)) / box.width),
              () => {},
            )
        }}
      />
      {document}
    </div>
  )
}
