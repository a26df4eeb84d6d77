import type { Restored } from '../device/device.ts'
import { queueNativeAttachments } from './attachments.ts'
import { fileFromCameraResult } from './deviceFiles.ts'
import { readScannedFiles, stageReceipts } from './scanner.ts'

/**
 * Handles a photo or scan if the system has closed the app while the camera or the scanner was
 * open, so that the user doesn't have to repeat it.
 */
export async function attachRecoveredPhotoOrScan(result: Restored): Promise<void> {
  if ('photo' in result) {
    const photo = await fileFromCameraResult(result.photo, 'quorvin-scan').catch(() => null)
    return queueNativeAttachments(photo ? [photo] : [])
  }
  try {
    const files = await readScannedFiles(result.scan.files)
    if (result.scan.kind === 'receipt') stageReceipts(files)
    else queueNativeAttachments(files)
  } catch (error) {
    window.alert((error as Error).message || 'Could not recover the scan.')
  }
}
