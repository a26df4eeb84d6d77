import { alertUser } from '../../../kit/page/browserDialogs.ts'
import { getNativeBridge } from '../../../lib/session.ts'
import { useComposer, useComposerStore } from '../useComposer.ts'

const VIDEO_EXTENSIONS = ['mp4', 'mov', 'm4v', 'webm']

/**
 * Returns functions that capture or choose photos, videos or documents and attach them to the
 * message. A function is null or undefined if the device doesn't support it.
 */
export function useCaptureActions() {
  const composer = useComposerStore()
  const canAttachVideo = useComposer(({ policy }) =>
    policy?.formats.extensions.some((extension) => VIDEO_EXTENSIONS.includes(extension)),
  )
  const phone = getNativeBridge()
  const scanner = window.QuorvinReceiptScanner
  const createCaptureAction = (
    captureFiles: (() => Promise<File[]>) | null | undefined,
    errorMessage: string,
  ) =>
    captureFiles &&
    (() => void captureFilesOrAlert(captureFiles, errorMessage).then(composer.addFiles))

  return {
    scanDocument: createCaptureAction(
      scanner && (() => scanner.scan('document')),
      'Scanning unavailable. Add a photo or file instead.',
    ),
    takePhoto: createCaptureAction(phone?.captureDocument, 'Quorvin could not open the camera.'),
    recordVideo: createCaptureAction(
      canAttachVideo ? phone?.captureVideo : null,
      'Quorvin could not record that video.',
    ),
    choosePhotos: createCaptureAction(phone?.choosePhotos, 'Quorvin could not open your photos.'),
  }
}

/**
 * Calls `captureFiles` and returns the photos or documents. Returns no files if the user cancels or
 * if capturing fails, and shows an alert after a failure.
 */
export async function captureFilesOrAlert(
  captureFiles: () => Promise<File[]>,
  errorMessage: string,
): Promise<File[]> {
  try {
    return await captureFiles()
  } catch (error) {
    const { code, message } = (error ?? {}) as { code?: unknown; message?: string }
    if (code !== 'CANCELLED' && !/cancel/i.test(message ?? '')) alertUser(message || errorMessage)
    return []
  }
}
