import { CornerLeftUp } from 'lucide-react'
import type { MouseEvent, ReactNode } from 'react'
import { scrollMotion } from '../../motion/index.ts'

interface FootnoteLinkProps {
  id?: string
  href: string
  /** The number of the note; without it the link leads back to where that stands. */
  children?: ReactNode
}

/** Leads from a number in the text to its note, and back, without touching the page's address. */
export function FootnoteLink({ id, href, children }: FootnoteLinkProps) {
  const jump = (event: MouseEvent) => {
    event.preventDefault()
    const target = document.getElementById(decodeURIComponent(href.slice(1)))
    if (!target) return
    target.scrollIntoView({ block: 'center', behavior: scrollMotion() })
    // Keys and listeners go on from there; a note is no control.
    if (target.tabIndex < 0) target.tabIndex = -1
    target.focus({ preventScroll: true })
  }
  return (
    <a
      id={id}
      href={href}
      className="qv-md-note-link"
      aria-label={children ? undefined : 'Back to the text'}
      onClick={jump}
    >
      {children ?? <CornerLeftUp aria-hidden />}
    </a>
  )
}
