import type { ComponentProps } from 'react'
import { nativeBridge } from '../../../lib/session.ts'
import { ButtonLink } from '../controls/ButtonLink.tsx'
import { alertUser } from '../../page/ask.ts'
import { clickLink } from './saveBlob.ts'

interface ServiceDownloadProps extends ComponentProps<typeof ButtonLink> {
  /** A path of the service: path`/api/files/${file.id}/download`. */
  href: string
  /** Shows why it couldn't be opened; an alert does so otherwise. */
  onFailure?: (message: string) => void
}

/** A link to a file of the service, which also works in the phone shell. */
export const ServiceDownload = ({ href, onFailure, ...rest }: ServiceDownloadProps) => (
  <ButtonLink
    icon="download"
    {...rest}
    href={href}
    download={rest.download ?? ''}
    onClick={(event) => {
      rest.onClick?.(event)
      if (event.defaultPrevented || !nativeBridge()) return
      event.preventDefault()
      void downloadFromService(href, onFailure)
    }}
  />
)

/** The same for a menu entry. On phones the browser downloads it, already signed in. */
export async function downloadFromService(
  address: string,
  onFailure: (message: string) => void = alertUser,
): Promise<void> {
  const bridge = nativeBridge()
  if (!bridge) return clickLink(address)
  try {
    await bridge.openWebsite(address)
  } catch (error) {
    onFailure(error instanceof Error ? error.message : 'The download could not be opened.')
  }
}
