import { useMemo, type ReactNode } from 'react'
import type { SanitizeHtml } from '../../../lib/markup.ts'

interface SanitizedHtmlProps {
  as?: 'div' | 'span'
  className?: string
  html: string | null
  /** Removes all HTML that isn't allowed. Create this function with `createHtmlSanitizer`. */
  sanitize: SanitizeHtml
  /** Shown instead if none of the HTML is allowed. */
  children?: ReactNode
}

/** Renders untrusted HTML within the page, after removing everything that isn't allowed. */
export function SanitizedHtml({
  as: Box = 'div',
  className,
  html,
  sanitize,
  children,
}: SanitizedHtmlProps) {
  const markup = useMemo(() => (html ? sanitize(html) : ''), [html, sanitize])
  return markup ? (
    <Box className={className} dangerouslySetInnerHTML={{ __html: markup }} />
  ) : (
    children
  )
}
