import type { ComponentProps } from 'react'
import { getNativeBridge } from '../../../lib/session.ts'
import { ButtonLink } from '../controls/ButtonLink.tsx'
import { alertUser } from '../../page/browserDialogs.ts'
import { downloadFile } from './downloadOrShareBlob.ts'

interface ServiceDownloadProps extends ComponentProps<typeof ButtonLink> {
  /** A path on the service: path`/api/files/${file.id}/download`. */
  href: string
  /** Called with the reason if the file couldn't be opened. Shows an alert by default. */
  onFailure?: (message: string) => void
}

/** A link that downloads a file from the service. It also works in the phone app. */
export const ServiceDownload = ({ href, onFailure, ...rest }: ServiceDownloadProps) => (
  <ButtonLink
    icon="download"
    {...rest}
    href={href}
    download={rest.download ?? ''}
    onClick={(event) => {
      rest.onClick?.(event)
      if (event.defaultPrevented || !getNativeBridge()) return
      event.preventDefault()
      void downloadFromService(href, onFailure)
    }}
  />
)

/**
 * Downloads a file from the service, for example from a menu item. The phone app opens the address
 * in the in-app browser, where the user is signed in automatically.
 */
export async function downloadFromService(
  address: string,
  onFailure: (message: string) => void = alertUser,
): Promise<void> {
  const bridge = getNativeBridge()
  if (!bridge) return downloadFile(address)
  try {
    await bridge.openWebsite(address)
  } catch (error) {
    onFailure(error instanceof Error ? error.message : 'The download could not be opened.')
  }
}
