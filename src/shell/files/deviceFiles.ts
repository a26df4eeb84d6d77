/*
 * Turns paths reported by the device into File objects. Camera results first get a generated name
 * and MIME type, while shared and scanned files keep their own name if they have one. Both then go
 * through the same reader, which enforces the size limit.
 */
import type { CameraResult, DeviceFile } from '../device/device.ts'
import { device } from '../device/native.ts'
import { nativeFetch } from '../requests/nativeFetch.ts'
import { getCameraFileInfo, getDefaultSharedFileName } from './names.ts'

export const LIMIT_BYTES = 25 * 1024 * 1024

async function readDeviceFile(path: string, name: string, mime?: string): Promise<File> {
  // A rejected request becomes null, so it ends in the same error as a failed status.
  const response = await nativeFetch(device.fileUrl(path)).catch(() => null)
  if (!response?.ok) throw new Error('Quorvin could not read that item from your device.')
  const content = await response.blob()
  if (content.size > LIMIT_BYTES)
    throw new Error(`${name} exceeded Quorvin’s 25MB attachment limit.`)
  return new File([content], name, {
    type: mime || content.type || 'application/octet-stream',
    lastModified: Date.now(),
  })
}

export async function fileFromCameraResult(
  result: CameraResult,
  fileNamePrefix: string,
): Promise<File> {
  if (!result.path) throw new Error('The device did not return that photo.')
  const { name, mime } = getCameraFileInfo(result, fileNamePrefix, new Date())
  return readDeviceFile(result.path, name, mime)
}

/** Reads shared or scanned files. Fails if one of them can't be read. */
export function readDeviceFiles(files: DeviceFile[]): Promise<File[]> {
  // The results keep the order of `files`, whichever read ends first.
  return Promise.all(
    files.map(({ path, name, mime }) =>
      readDeviceFile(path, name || getDefaultSharedFileName(mime), mime),
    ),
  )
}
