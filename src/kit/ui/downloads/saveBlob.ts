import { nativeBridge } from '../../../lib/session.ts'

/**
 * Gives the user a file that was made here: `await saveBlob(csv, 'contacts.csv')`. Browsers put it
 * with the other downloads; a phone's web view can't, so there the phone asks where it should go.
 */
export async function saveBlob(blob: Blob, name: string): Promise<void> {
  const bridge = nativeBridge()
  if (!bridge || bridge.platform === 'web') return clickDownload(blob, name)
  const file = new File([blob], name, { type: blob.type })
  if (!navigator.canShare?.({ files: [file] }))
    throw new Error(
      'This phone can’t save the file from the app. Open Quorvin in a browser to download it.',
    )
  if (await share(file)) return
  // Phones share only right after a press, and making the file took too long: ask for another press.
  const { offerFile } = await import('./offerFile.tsx')
  await offerFile(file)
}

/** Opens the phone's share sheet; closing it counts as done. False when the phone wants a press first. */
export async function share(file: File): Promise<boolean> {
  try {
    await navigator.share({ files: [file] })
    return true
  } catch (error) {
    if (error instanceof DOMException && error.name === 'NotAllowedError') return false
    if (error instanceof DOMException && error.name === 'AbortError') return true
    throw error
  }
}

function clickDownload(blob: Blob, name: string) {
  const address = URL.createObjectURL(blob)
  clickLink(address, name)
  // The browser reads it after the click, some only once the user has chosen a place.
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
}

/** Downloads a file. Without a `name` it keeps the one that the service gives it. */
export function clickLink(address: string, name = ''): void {
  const link = document.createElement('a')
  link.href = address
  link.download = name
  document.body.append(link)
  link.click()
  link.remove()
}
