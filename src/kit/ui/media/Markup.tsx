import { useMemo, type ReactNode } from 'react'
import type { SanitizeHtml } from '../../../lib/markup.ts'

interface MarkupProps {
  as?: 'div' | 'span'
  className?: string
  html: string | null
  /** Removes everything that isn't allowed. Created by `createSanitizer`. */
  clean: SanitizeHtml
  /** Shown if nothing of the HTML is allowed. */
  children?: ReactNode
}

/** Untrusted HTML within the page. */
export function Markup({ as: Box = 'div', className, html, clean, children }: MarkupProps) {
  const markup = useMemo(() => (html ? clean(html) : ''), [html, clean])
  return markup ? (
    <Box className={className} dangerouslySetInnerHTML={{ __html: markup }} />
  ) : (
    children
  )
}
