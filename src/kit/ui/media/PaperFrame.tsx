import { useMemo, type ComponentProps } from 'react'
import { classes } from '../classes.ts'
import { withoutLinks } from './withoutLinks.ts'
import './paper-frame.css'

interface PaperFrameProps extends Omit<
  ComponentProps<'iframe'>,
  'src' | 'srcDoc' | 'sandbox' | 'onLoad'
> {
  html: string
  title: string
  /** Called with the page once it has loaded, to read it: not every browser runs a listener in it. */
  onDocument?: ((page: Document) => void) | undefined
  /** A Content-Security-Policy for what the page may load; without one it loads anything. */
  policy?: string | undefined
}

/**
 * Somebody else's page on white paper, in the size that its place gives it. Nothing in it runs, and
 * nothing leads away.
 */
export function PaperFrame(props: PaperFrameProps) {
  const { html, title, onDocument, policy, className, ...frame } = props
  const page = useMemo(() => withPolicy(withoutLinks(html), policy), [html, policy])
  return (
    <iframe
      referrerPolicy="no-referrer"
      {...frame}
      title={title}
      className={classes('qv-paper-frame', className)}
      // `onDocument` can reach the page only in the same origin. Scripts are off in either case.
      sandbox={onDocument ? 'allow-same-origin' : ''}
      srcDoc={page}
      onLoad={({ currentTarget }) => {
        const loaded = onDocument && currentTarget.contentDocument
        if (loaded) onDocument(loaded)
      }}
    />
  )
}

/** Adds the policy at the top of the page, after its doctype. */
const withPolicy = (page: string, policy: string | undefined) =>
  policy
    ? page.replace(
        /^\s*(<!doctype[^>]*>)?/i,
        `$&<meta http-equiv="Content-Security-Policy" content="${policy}">`,
      )
    : page
