import { useState, type CSSProperties, type KeyboardEvent, type ReactNode } from 'react'
import { dragEdge } from '../../lib/dragEdge.ts'
import { isShortcut } from '../../lib/keys.ts'

interface SplitPanesProps {
  /** The pane to show if there is only room for one. */
  shown: 'findings' | 'document'
  results: ReactNode
  document: ReactNode
}

const MIN = 28
const MAX = 65

const KEYS: Readonly<Record<string, (width: number) => number>> = {
  ArrowLeft: (width) => width - 2,
  ArrowRight: (width) => width + 2,
  Home: () => MIN,
  End: () => MAX,
}

/** Two panes with an edge between them. Dragging the edge doesn't re-render the panes. */
export function SplitPanes({ shown, results, document }: SplitPanesProps) {
  const [width, setWidth] = useState(39)
  const change = (next: number) => setWidth(Math.min(MAX, Math.max(MIN, Math.round(next))))
  const onKeyDown = (event: KeyboardEvent) => {
    const step = KEYS[event.key]
    if (!step || isShortcut(event)) return
    event.preventDefault()
    change(step(width))
  }
  return (
    <div
      className="qv-results-panes"
      data-shown={shown}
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
        aria-valuemin={MIN}
        aria-valuemax={MAX}
        onKeyDown={onKeyDown}
        onPointerDown={(event) => {
          const box = event.currentTarget.parentElement?.getBoundingClientRect()
          if (box)
            dragEdge(
              event,
              (x) => change((100 * (x - box.left)) / box.width),
              () => {},
            )
        }}
      />
      {document}
    </div>
  )
}
