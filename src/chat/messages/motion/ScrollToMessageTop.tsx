import { ArrowUp } from 'lucide-react'
import { useEffect, useRef, useState, type ReactNode } from 'react'
import { IconButton } from '../../../kit/ui/index.ts'
import { getScrollBehavior } from '../../../kit/motion/index.ts'
import './scroll-to-top.css'

interface ScrollToMessageTopProps {
  isStreaming: boolean
  children: ReactNode
}

/** Minimum height of an answer, in pixels, to display the button that scrolls to its beginning. */
const MIN_HEIGHT = 400

/** Adds a button at the end of a long answer that scrolls to its beginning. */
export function ScrollToMessageTop({ isStreaming, children }: ScrollToMessageTopProps) {
  const element = useRef<HTMLDivElement>(null)
  const [isOffered, setOffered] = useState(false)
  useEffect(() => {
    const message = element.current
    const scroller = message?.closest('.qv-thread-messages')
    if (!message || !scroller || isStreaming) return undefined
    const updateButtonVisibility = () => setOffered(isOnlyEndInView(message, scroller))
    // Update the button when the height of the message changes, for example because its text was
    // formatted.
    const observer = new ResizeObserver(updateButtonVisibility)
    observer.observe(message)
    scroller.addEventListener('scroll', updateButtonVisibility, { passive: true })
    return () => {
      observer.disconnect()
      scroller.removeEventListener('scroll', updateButtonVisibility)
      setOffered(false)
    }
  }, [isStreaming])

  const scrollToMessageTop = () =>
    element.current?.scrollIntoView({
      block: 'start',
      behavior: getScrollBehavior(),
    })
  return (
    <div ref={element}>
      {children}
      <IconButton
        icon={<ArrowUp />}
        label="Scroll to top of message"
        className="qv-message-to-top"
        data-qv-offered={isOffered}
        inert={!isOffered}
        onClick={scrollToMessageTop}
      />
    </div>
  )
}

/** Whether the message is long, begins above the visible area and ends within it. */
function isOnlyEndInView(message: Element, scroller: Element): boolean {
  const { top, bottom, height } = message.getBoundingClientRect()
  const view = scroller.getBoundingClientRect()
  const [from, to] = [view.top + 60, view.bottom - 80]
  return height > MIN_HEIGHT && top < from && bottom - 30 > from && bottom - 30 < to
}
