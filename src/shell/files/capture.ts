import { device } from '../device/native.ts'
import { fileFromCameraResult } from './deviceFiles.ts'

export async function captureDocument(): Promise<File[]> {
  return [await fileFromCameraResult(await device.camera.takePhoto(), 'quorvin-photo')]
}

export async function captureVideo(): Promise<File[]> {
  return [await fileFromCameraResult(await device.camera.recordVideo(), 'quorvin-video')]
}

/**
 * Returns all chosen photos in the order in which they were selected. Fails if one of them can't be
 * read.
 */
export async function choosePhotos(): Promise<File[]> {
  const photos = await device.camera.choosePhotos(8)
  return Promise.all(
    photos.map((photo, index) => fileFromCameraResult(photo, `quorvin-photo-${index + 1}`)),
  )
}
