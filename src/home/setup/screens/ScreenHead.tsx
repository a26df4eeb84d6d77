/*
 * Renders the heading block shared by the setup screens, and leaves out the small line when
 * `eyebrow` is empty.
 */
import type { ReactNode } from 'react'

interface ScreenHeadProps {
  /** Short text above the title. */
  eyebrow?: string
  title: string
  children: ReactNode
}

export const ScreenHead = ({ eyebrow, title, children }: ScreenHeadProps) => (
  <header className="qv-setup-head">
    {eyebrow && <small>{eyebrow}</small>}
    <h3>{title}</h3>
    <p>{children}</p>
  </header>
)
