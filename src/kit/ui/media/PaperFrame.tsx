import { useMemo, type ComponentProps } from 'react'
import { classes } from '../classes.ts'
import { withoutWaysOut } from './withoutWaysOut.ts'
import './paper-frame.css'

interface PaperFrameProps extends Omit<
  ComponentProps<'iframe'>,
  'src' | 'srcDoc' | 'sandbox' | 'onLoad'
> {
  html: string
  title: string
  /** Gets the page once it is there, for presses on its pictures. */
  onDocument?: ((page: Document) => void) | undefined
  /** What it may load, as a Content-Security-Policy; by itself it loads whatever it names. */
  policy?: string | undefined
}

/**
 * Somebody else's page on white paper, in the size that its place gives it. Nothing in it runs, and
 * nothing leads away.
 */
export function PaperFrame(props: PaperFrameProps) {
  const { html, title, onDocument, policy, className, ...frame } = props
  const page = useMemo(() => withPolicy(withoutWaysOut(html), policy), [html, policy])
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

/** At its very beginning, behind the words that tell browsers how to read it. */
const withPolicy = (page: string, policy: string | undefined) =>
  policy
    ? page.replace(
        /^\s*(<!doctype[^>]*>)?/i,
        `$&<meta http-equiv="Content-Security-Policy" content="${policy}">`,
      )
    : page
