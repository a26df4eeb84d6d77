import type { ComponentProps } from 'react'
import type { Components } from 'react-markdown'
import { isSafeLinkHref, resolveAssetUrl } from '../../../lib/urls.ts'
import { AuthImage } from '../images/AuthImage.tsx'

/** Which addresses of a text from outside are used at all; the others become empty. */
export function safeAddress(address: string, attribute: string): string {
  const isUsed = attribute === 'src' ? resolveAssetUrl(address) !== '' : isSafeLinkHref(address)
  return isUsed ? address : ''
}

/** A link that leaves the app where it is; mere words where its address isn't used. */
export function OutsideLink({ children, ...rest }: ComponentProps<'a'>) {
  if (!rest.href) return children
  return (
    <a {...rest} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  )
}

/** A picture in a text: a stored file, or one from elsewhere. */
export function TextPicture({ src = '', alt = '', ...rest }: ComponentProps<'img'>) {
  const fileId = Number(/^\/api\/files\/([1-9]\d*)\/preview$/.exec(src)?.[1])
  if (fileId) return <AuthImage {...rest} fileId={fileId} src={src} alt={alt} />
  return <img {...rest} src={resolveAssetUrl(src)} alt={alt} loading="lazy" />
}

/** How Markdown from outside is drawn in the chat and in the panels; the chat adds to it. */
export const textPieces: Components = {
  a: ({ href, title, children }) => (
    <OutsideLink href={href} title={title}>
      {children}
    </OutsideLink>
  ),
  img: ({ src, alt, title }) => <TextPicture src={src} alt={alt} title={title} />,
  input: ({ checked }) => (
    <input type="checkbox" checked={checked} disabled aria-label={checked ? 'Done' : 'Open'} />
  ),
  table: ({ children }) => (
    <div className="qv-md-table">
      <table>{children}</table>
    </div>
  ),
}
