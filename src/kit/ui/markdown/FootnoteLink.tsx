import { CornerLeftUp } from 'lucide-react'
import type { MouseEvent, ReactNode } from 'react'
import { getScrollBehavior } from '../../motion/index.ts'

interface FootnoteLinkProps {
  id?: string
  href: string
  /** The number of the footnote. Without it, the link leads from the footnote back to the text. */
  children?: ReactNode
}

/**
 * A link from a footnote's number in the text to the footnote, or back to the text. It doesn't
 * change the page's URL.
 */
export function FootnoteLink({ id, href, children }: FootnoteLinkProps) {
  const handleClick = (event: MouseEvent) => {
    event.preventDefault()
    const target = document.getElementById(decodeURIComponent(href.slice(1)))
    if (!target) return
    target.scrollIntoView({ block: 'center', behavior: getScrollBehavior() })
    // Move the focus, so that keyboard and screen reader users continue at the footnote. It isn't
    // focusable by default.
    if (target.tabIndex < 0) target.tabIndex = -1
    target.focus({ preventScroll: true })
  }
  return (
    <a
      id={id}
      href={href}
      className="qv-md-note-link"
      aria-label={children ? undefined : 'Back to the text'}
      onClick={handleClick}
    >
      {children ?? <CornerLeftUp aria-hidden />}
    </a>
  )
}
