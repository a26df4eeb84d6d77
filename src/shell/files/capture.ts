import { device } from '../device/native.ts'
import { fileFromCameraResult } from './deviceFiles.ts'

export async function captureDocument(): Promise<File[]> {
  return [await fileFromCameraResult(await device.camera.takePhoto(), 'quorvin-photo')]
}

export async function captureVideo(): Promise<File[]> {
  return [await fileFromCameraResult(await device.camera.recordVideo(), 'quorvin-video')]
}

/** All of the chosen photos, in the order in which they were picked, or none. */
export async function choosePhotos(): Promise<File[]> {
  const photos = await device.camera.choosePhotos(8)
  return Promise.all(
    photos.map((photo, index) => fileFromCameraResult(photo, `quorvin-photo-${index + 1}`)),
  )
}
