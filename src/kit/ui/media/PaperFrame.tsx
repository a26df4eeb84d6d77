import { useMemo, type ComponentProps } from 'react'
import { classes } from '../classes.ts'
import { removeLinks } from './removeLinks.ts'
import './paper-frame.css'

interface PaperFrameProps extends Omit<
  ComponentProps<'iframe'>,
  'src' | 'srcDoc' | 'sandbox' | 'onLoad'
> {
  html: string
  title: string
  /**
   * Called with the loaded document, for example to measure it. Don't add event listeners to it:
   * not all browsers run them in a page without scripts.
   */
  onDocument?: ((page: Document) => void) | undefined
  /** A Content-Security-Policy for the page. Without one, the page can load anything. */
  policy?: string | undefined
}

/** An untrusted page on white paper, as large as its container, without scripts and links. */
export function PaperFrame(props: PaperFrameProps) {
  const { html, title, onDocument, policy, className, ...frame } = props
  const page = useMemo(() => addPolicy(removeLinks(html), policy), [html, policy])
  return (
    <iframe
      referrerPolicy="no-referrer"
      {...frame}
      title={title}
      className={classes('qv-paper-frame', className)}
      // `onDocument` can only access a page of the same origin. Scripts are disabled with both
      // values.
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
const addPolicy = (page: string, policy: string | undefined) =>
  policy
    ? page.replace(
        /^\s*(<!doctype[^>]*>)?/i,
        `$&<meta http-equiv="Content-Security-Policy" content="${policy}">`,
      )
    : page
