import { useMemo, type ComponentProps } from 'react'
import { cleanPage } from '../../../lib/cleanPage.ts'
import { classes } from '../classes.ts'
import './paper-frame.css'

interface PaperFrameProps extends Omit<
  ComponentProps<'iframe'>,
  'src' | 'srcDoc' | 'sandbox' | 'onLoad'
> {
  html: string
  title: string
  /** Gets the page once it is there, for presses on its pictures. */
  onDocument?: ((page: Document) => void) | undefined
}

/**
 * Somebody else's page on white paper, in the size that its place gives it. Nothing in it runs, and
 * nothing leads away.
 */
export function PaperFrame({ html, title, onDocument, className, ...frame }: PaperFrameProps) {
  const page = useMemo(() => cleanPage(html, removeWaysOut), [html])
  return (
    <iframe
      referrerPolicy="no-referrer"
      {...frame}
      title={title}
      className={classes('qv-paper-frame', className)}
      // Whoever wants to reach the page must have its origin. Its scripts rest in either case.
      sandbox={onDocument ? 'allow-same-origin' : ''}
      srcDoc={page}
      onLoad={({ currentTarget }) => {
        if (currentTarget.contentDocument) onDocument?.(currentTarget.contentDocument)
      }}
    />
  )
}

/** Other pages, what would load the next one, and what could bring a link back. */
const REMOVED =
  'meta[http-equiv], iframe, frame, object, embed, fencedframe, template, [attributeName$="href" i]'
const LINKS = ':is(a, area, math, math *)[*|href]'

function removeWaysOut(page: Document): boolean {
  const removed = page.querySelectorAll(REMOVED)
  for (const element of removed) element.remove()
  const links = page.querySelectorAll(LINKS)
  for (const link of links)
    for (const { name } of [...link.attributes])
      if (/(^|:)href$/i.test(name)) link.removeAttribute(name)
  return removed.length + links.length > 0
}
