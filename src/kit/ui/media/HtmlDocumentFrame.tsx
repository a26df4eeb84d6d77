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

/**
 * An iframe for an untrusted HTML page, on a white background and as large as its container.
 * Scripts and links in the page don't work.
 */
export function HtmlDocumentFrame(props: PaperFrameProps) {
  const { html, title, onDocument, policy, className, ...frame } = props
  const page = useMemo(() => addContentSecurityPolicy(removeLinks(html), policy), [html, policy])
  return (
    <iframe
      referrerPolicy="no-referrer"
      {...frame}
      title={title}
      className={classes('qv-paper-frame', className)}
      // `onDocument` can only access a page of the same origin. Scripts in the page are disabled in
      // both cases.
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
const addContentSecurityPolicy = (page: string, policy: string | undefined) =>
  policy
    ? page.replace(
        /^\s*(<!doctype[^>]*>)?/i,
        `$&<meta http-equiv="Content-Security-Policy" content="${policy}">`,
      )
    : page
