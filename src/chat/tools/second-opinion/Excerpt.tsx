/*
 * Draws a titled section that the user can collapse or expand. It holds no state: the parent
 * passes `isOpen` and changes it in `onToggle`. The line limit goes into the data-lines attribute,
 * which React omits when the value is undefined, so an open excerpt carries no limit.
 */
import type { ReactNode } from 'react'
import { Button } from '../../../kit/ui/index.ts'

interface ExcerptProps {
  title: string
  /** Number of visible lines while the text is collapsed. */
  collapsedLineCount: 3 | 4
  isOpen: boolean
  onToggle: () => void
  children: ReactNode
}

export function Excerpt({ title, collapsedLineCount, isOpen, onToggle, children }: ExcerptProps) {
  return (
    <section className="qv-second-opinion-excerpt">
      <header>
        <h3>{title}</h3>
        <Button
          tone="quiet"
          size="small"
          aria-expanded={isOpen}
          aria-label={`${isOpen ? 'Collapse' : 'Expand'} ${title.toLowerCase()}`}
          onClick={onToggle}
        >
          {isOpen ? 'Collapse' : 'Expand'}
        </Button>
      </header>
      <div data-lines={isOpen ? undefined : collapsedLineCount}>{children}</div>
    </section>
  )
}
