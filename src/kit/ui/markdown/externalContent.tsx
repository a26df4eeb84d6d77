import { useState, type ComponentProps, type MouseEvent } from 'react'
import {
  getUrlHost,
  isSafeLinkHref,
  resolveAssetUrl,
  getUrlIfOnService,
} from '../../../lib/urls.ts'
import { UiIcon } from '../../icons/index.ts'
import { AuthImage } from '../media/AuthImage.tsx'

/** A link that opens in a new tab. If its address isn't safe, only its text is rendered. */
export function NewTabLink({ children, href, ...rest }: ComponentProps<'a'>) {
  if (!isSafeLinkHref(href)) return children
  return (
    <a {...rest} href={href} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  )
}

const STORED_FILE = /^\/api\/files\/([1-9]\d*)\/(preview|download)$/
/**
 * Matches addresses of pictures that are displayed without a request to another host: data URLs and
 * blob URLs.
 */
const LOCAL_IMAGE = /^(data:image\/|blob:)/i

/**
 * A picture in an untrusted text. The address of an external picture can contain confidential parts
 * of the text, so it is only loaded when the user wants to see it.
 */
export function UntrustedImage({ src = '', alt = '', title }: ComponentProps<'img'>) {
  const [isRequested, setRequested] = useState(false)
  const [hasFailed, setFailed] = useState(false)
  const file = parseStoredFileUrl(src)
  if (file) return <AuthImage {...file} alt={alt} title={title} loading="lazy" />

  const address = resolveAssetUrl(src)
  if (!address || hasFailed) return alt
  if (!isRequested && !LOCAL_IMAGE.test(address)) {
    const showExternalPicture = (event: MouseEvent) => {
      // If the picture is inside a link, only show the picture, and don't follow the link.
      event.preventDefault()
      setRequested(true)
    }
    return (
      <button type="button" className="qv-md-picture" onClick={showExternalPicture}>
        <UiIcon name="image" />
        <span>
          {alt || 'Picture'} <small>Show from {getUrlHost(address)}</small>
        </span>
      </button>
    )
  }
  return (
    <img
      src={address}
      alt={alt}
      title={title}
      loading="lazy"
      referrerPolicy="no-referrer"
      onError={() => setFailed(true)}
    />
  )
}

/**
 * Finds the id of a stored file in its address, which may be a full URL with a query. Returns null
 * for other addresses.
 */
function parseStoredFileUrl(address: string) {
  const serviceUrl = getUrlIfOnService(address)
  if (!serviceUrl || !URL.canParse(serviceUrl, location.href)) return null
  const { pathname, search } = new URL(serviceUrl, location.href)
  const [, fileId, variant = ''] = STORED_FILE.exec(pathname) ?? []
  return fileId ? { fileId: Number(fileId), variant, src: pathname + search } : null
}
