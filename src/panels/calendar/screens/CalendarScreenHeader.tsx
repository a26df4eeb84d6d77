import { useEffect, useRef } from 'react'
import { Button } from '../../../kit/ui/index.ts'
import type { CalendarState } from '../useCalendarState.ts'

interface ScreenHeadProps {
  calendar: CalendarState
  title: string
  /** Whether a field of the form gets the focus when it opens. Otherwise, the heading gets it. */
  hasAutoFocusedField?: boolean
}

export const BACK_LABEL = 'Back to Calendar'

/**
 * Heading of a subscreen, such as the settings. Within a project, there is no panel header, so the
 * heading also contains the back button.
 */
export function CalendarScreenHeader({
  calendar,
  title,
  hasAutoFocusedField = false,
}: ScreenHeadProps) {
  const heading = useRef<HTMLHeadingElement>(null)
  useEffect(() => {
    if (!hasAutoFocusedField) heading.current?.focus({ preventScroll: true })
  }, [hasAutoFocusedField])
  return (
    <header className="qv-cal-head">
      {calendar.projectId !== null && (
        <Button tone="quiet" size="small" icon="back" onClick={calendar.confirmAndShowCalendar}>
          {BACK_LABEL}
        </Button>
      )}
      <h3 ref={heading} tabIndex={-1} className="qv-record-name">
        {title}
      </h3>
    </header>
  )
}
