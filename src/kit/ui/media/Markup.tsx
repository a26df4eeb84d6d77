import { useMemo, type ReactNode } from 'react'
import type { SanitizeHtml } from '../../../lib/markup.ts'

interface MarkupProps {
  as?: 'div' | 'span'
  className?: string
  html: string | null
  /** What may stay of it: made by `createSanitizer`. */
  clean: SanitizeHtml
  /** Stands in its place when nothing of it may stay. */
  children?: ReactNode
}

/** Markup from outside, in the middle of the page. */
export function Markup({ as: Box = 'div', className, html, clean, children }: MarkupProps) {
  const markup = useMemo(() => (html ? clean(html) : ''), [html, clean])
  return markup ? (
    <Box className={className} dangerouslySetInnerHTML={{ __html: markup }} />
  ) : (
    children
  )
}
