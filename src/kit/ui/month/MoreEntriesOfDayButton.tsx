import { useState, type ReactNode } from 'react'
import { IconButton } from '../controls/IconButton.tsx'
import { Popover } from '../layers/Popover.tsx'
import './day-more.css'

interface MoreEntriesOfDayButtonProps {
  /** The heading of the popover: the day whose entries it shows, such as "Monday, January 5". */
  day: string
  /**
   * Number of the day's entries that don't fit into the calendar. If it is zero or negative, there is
   * no button.
   */
  count: number
  label: string
  /**
   * Renders all entries of the day in the popover. Call `close` before an entry opens something
   * else.
   */
  children: (close: () => void) => ReactNode
}

/** "+2 more" below the entries of a day in a calendar, with a popover that shows all of them. */
export function MoreEntriesOfDayButton({
  day,
  count,
  label,
  children,
}: MoreEntriesOfDayButtonProps) {
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  const [isOpen, setOpen] = useState(false)
  const closeDayPopover = () => setOpen(false)
  return (
    <>
      {count > 0 && (
        <button
          ref={setButton}
          type="button"
          className="qv-day-more"
          aria-label={label}
          aria-haspopup="dialog"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          +{count} more
        </button>
      )}
      {isOpen && (
        <Popover
          anchor={button}
          role="dialog"
          aria-label={day}
          className="qv-day-box"
          onClose={closeDayPopover}
        >
          <header>
            <h3>{day}</h3>
            <IconButton
              icon="close"
              label="Close day events"
              data-qv-panel-control="close"
              onClick={closeDayPopover}
            />
          </header>
          {children(closeDayPopover)}
        </Popover>
      )}
    </>
  )
}
