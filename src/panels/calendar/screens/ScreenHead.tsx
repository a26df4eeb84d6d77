import { useEffect, useRef } from 'react'
import { Button } from '../../../kit/ui/index.ts'

interface ScreenHeadProps {
  title: string
  /** Asks first where something is typed. */
  onBack: () => void
  /** A field takes the focus instead. */
  hasField?: boolean
}

/** The way back to the calendar, and what stands in its place. */
export function ScreenHead({ title, onBack, hasField = false }: ScreenHeadProps) {
  const heading = useRef<HTMLHeadingElement>(null)
  useEffect(() => {
    if (!hasField) heading.current?.focus({ preventScroll: true })
  }, [hasField])
  return (
    <header className="qv-cal-head">
      <Button tone="quiet" size="small" icon="back" onClick={onBack}>
        Back to Calendar
      </Button>
      <h3 ref={heading} tabIndex={-1}>
        {title}
      </h3>
    </header>
  )
}
