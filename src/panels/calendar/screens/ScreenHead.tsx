import { useEffect, useRef } from 'react'
import { Button } from '../../../kit/ui/index.ts'
import type { CalendarState } from '../useCalendar.ts'

interface ScreenHeadProps {
  calendar: CalendarState
  title: string
  /** Whether a field gets the focus instead of the heading. */
  hasFocusedField?: boolean
}

export const BACK_LABEL = 'Back to Calendar'

/**
 * Heading of a screen that replaces the calendar. Within a project, there is no panel header, so it
 * also contains the back button.
 */
export function ScreenHead({ calendar, title, hasFocusedField = false }: ScreenHeadProps) {
  const heading = useRef<HTMLHeadingElement>(null)
  useEffect(() => {
    if (!hasFocusedField) heading.current?.focus({ preventScroll: true })
  }, [hasFocusedField])
  return (
    <header className="qv-cal-head">
      {calendar.projectId !== null && (
        <Button tone="quiet" size="small" icon="back" onClick={calendar.goBack}>
          {BACK_LABEL}
        </Button>
      )}
      <h3 ref={heading} tabIndex={-1} className="qv-record-name">
        {title}
      </h3>
    </header>
  )
}
