import { useMemo, type ComponentProps } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import { removeLinksFromHtml } from './removeLinksFromHtml.ts'
import './paper-frame.css'

interface HtmlDocumentFrameProps extends Omit<
  ComponentProps<'iframe'>,
  'src' | 'srcDoc' | 'sandbox' | 'onLoad'
> {
  html: string
  title: string
  /**
   * Called with the loaded document, for example to measure it. Don't add event listeners to the
   * document: because its scripts are disabled, some browsers don't run them.
   */
  onDocument?: ((page: Document) => void) | undefined
  /**
   * A Content-Security-Policy for the displayed page. Without one, the page can load images, styles
   * and other files from anywhere.
   */
  policy?: string | undefined
}

/**
 * An iframe for an untrusted HTML page, on a white background and as large as its container.
 * Scripts and links in the page don't work.
 */
export function HtmlDocumentFrame(props: HtmlDocumentFrameProps) {
  const { html, title, onDocument, policy, className, ...frame } = props
  const page = useMemo(
    () => addContentSecurityPolicy(removeLinksFromHtml(html), policy),
    [html, policy],
  )
  return (
    <iframe
      referrerPolicy="no-referrer"
      {...frame}
      title={title}
      className={joinClassNames('qv-paper-frame', className)}
      // Only allow the same origin if `onDocument` needs access to the page. Scripts in the page
      // are always disabled.
      sandbox={onDocument ? 'allow-same-origin' : ''}
      srcDoc={page}
      onLoad={({ currentTarget }) => {
        const loaded = onDocument && currentTarget.contentDocument
        if (loaded) onDocument(loaded)
      }}
    />
  )
}

/** Adds the Content-Security-Policy at the top of an HTML page, after its doctype. */
const addContentSecurityPolicy = (pageHtml: string, policy: string | undefined) =>
  policy
    ? pageHtml.replace(
        /^\s*(<!doctype[^>]*>)?/i,
        `$&<meta http-equiv="Content-Security-Policy" content="${policy}">`,
      )
    : pageHtml
