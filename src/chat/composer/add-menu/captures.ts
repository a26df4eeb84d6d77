import { alertUser } from '../../../kit/page/ask.ts'
import { nativeBridge } from '../../../lib/session.ts'
import { useComposer, useComposerStore } from '../useComposer.ts'

const VIDEOS = ['mp4', 'mov', 'm4v', 'webm']

/** What this device can take pictures with; what it can't isn't there. */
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

/** Nothing when it fails, which the user is told, or when the user has changed their mind. */
export async function capture(take: () => Promise<File[]>, failure: string): Promise<File[]> {
  try {
    return await take()
  } catch (error) {
    const { code, message } = (error ?? {}) as { code?: unknown; message?: string }
    if (code !== 'CANCELLED' && !/cancel/i.test(message ?? '')) alertUser(message || failure)
    return []
  }
}
