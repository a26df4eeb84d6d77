import type { DeviceFile } from '../device.ts'

/** The camera, the library and the scanner of a desktop: files from its disk. */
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
