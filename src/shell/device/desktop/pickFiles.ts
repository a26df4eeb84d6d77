import type { DeviceFile } from '../device.ts'

/** Opens a file picker. On desktop, it replaces the phone's camera, photo library and scanner. */
export function pickFiles(accept: string, multiple = false): Promise<DeviceFile[]> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple })
  return new Promise((resolve, reject) => {
    input.oncancel = () => reject(Object.assign(new Error('User cancelled'), { code: 'CANCELLED' }))
    input.onchange = () =>
      resolve(
        [...(input.files ?? [])].map((file) => ({
          path: URL.createObjectURL(file),
          name: file.name,
          mime: file.type,
        })),
      )
    input.click()
  })
}
