import { getNativeBridge } from '../../../lib/session.ts'

/**
 * Saves a file that was created in the app: `await downloadOrShareBlob(csv, 'contacts.csv')`.
 * Browsers download it. A phone's web view can't do that, so the phone asks where to save it.
 */
export async function downloadOrShareBlob(blob: Blob, name: string): Promise<void> {
  const bridge = getNativeBridge()
  if (!bridge || bridge.platform === 'web') return downloadBlob(blob, name)
  const file = new File([blob], name, { type: blob.type })
  if (!navigator.canShare?.({ files: [file] }))
    throw new Error(
      'Your phone can’t save this file from the app. To download it, open Quorvin in a browser.',
    )
  if (await openShareSheet(file)) return
  // Phones only open the share sheet right after a tap, and creating the file took too long for
  // that. Show a dialog in which the user taps again.
  const { showSaveFileDialog: offerFile } = await import('./showSaveFileDialog.tsx')
  await offerFile(file)
}

/** Opens the phone's share sheet. Returns false only if the phone requires a tap first. */
export async function openShareSheet(file: File): Promise<boolean> {
  try {
    await navigator.share({ files: [file] })
    return true
  } catch (error) {
    if (error instanceof DOMException && error.name === 'NotAllowedError') return false
    if (error instanceof DOMException && error.name === 'AbortError') return true
    throw error
  }
}

function downloadBlob(blob: Blob, name: string) {
  const address = URL.createObjectURL(blob)
  downloadFile(address, name)
  // Keep the URL valid for a minute, because the browser may only read the file after the user has
  // selected a folder.
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
}

/** Downloads a file. Without a `name`, it keeps the name that the service gives it. */
export function downloadFile(downloadAddress: string, name = ''): void {
  const link = document.createElement('a')
  link.href = downloadAddress
  link.download = name
  document.body.append(link)
  link.click()
  link.remove()
}
