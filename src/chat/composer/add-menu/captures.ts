import { alertUser } from '../../../kit/page/ask.ts'
import { nativeBridge } from '../../../lib/session.ts'
import { useComposer, useComposerStore } from '../useComposer.ts'

const VIDEOS = ['mp4', 'mov', 'm4v', 'webm']

/**
 * Functions to take or choose photos, videos and scans. Empty if the device doesn't support them.
 */
export function useCaptures() {
  const composer = useComposerStore()
  const takesVideo = useComposer(({ policy }) =>
    policy?.formats.extensions.some((extension) => VIDEOS.includes(extension)),
  )
  const phone = nativeBridge()
  const scanner = window.QuorvinReceiptScanner
  const offer = (take: (() => Promise<File[]>) | null | undefined, failure: string) =>
    take && (() => void capture(take, failure).then(composer.addFiles))

  return {
    scanDocument: offer(
      scanner && (() => scanner.scan('document')),
      'Scanning unavailable. Add a photo or file instead.',
    ),
    takePhoto: offer(phone?.captureDocument, 'Quorvin could not open the camera.'),
    recordVideo: offer(
      takesVideo ? phone?.captureVideo : null,
      'Quorvin could not record that video.',
    ),
    choosePhotos: offer(phone?.choosePhotos, 'Quorvin could not open your photos.'),
  }
}

/** Returns no files if the user cancels, or if capturing fails. A failure is shown in an alert. */
export async function capture(take: () => Promise<File[]>, failure: string): Promise<File[]> {
  try {
    return await take()
  } catch (error) {
    const { code, message } = (error ?? {}) as { code?: unknown; message?: string }
    if (code !== 'CANCELLED' && !/cancel/i.test(message ?? '')) alertUser(message || failure)
    return []
  }
}
