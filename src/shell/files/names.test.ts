/*
 * Checks the names and MIME types given to camera results and to shared files without a name.
 */
import { expect, test } from 'vitest'
import { getCameraFileInfo, getDefaultSharedFileName } from './names.ts'

const now = new Date('2026-12-22T09:05:00.120Z')

test.each([
  [{ isVideo: false }, 'jpg', 'image/jpeg'],
  [{ isVideo: false, format: 'PNG' }, 'png', 'image/png'],
  [{ isVideo: true }, 'mp4', 'video/mp4'],
  [{ isVideo: true, format: 'mov' }, 'mov', 'video/quicktime'],
])('the camera result %o becomes a .%s file of type %s', (result, extension, mime) => {
  // `toISOString` yields 09:05:00.120Z for the time, and its colons and dot become hyphens.
  const name = `quorvin-scan-2026-12-22T09-05-00-120Z.${extension}`
  expect(getCameraFileInfo(result, 'quorvin-scan', now)).toEqual({ name, mime })
})

test('shared files without a name get one that matches their type', () => {
  // The upper-case type is matched in lower case; an unlisted or missing type falls back to `bin`.
  const types = ['application/PDF', 'image/jpeg', 'text/plain', undefined]
  const names = ['shared-file.pdf', 'shared-file.jpg', 'shared-file.bin', 'shared-file.bin']
  expect(types.map(getDefaultSharedFileName)).toEqual(names)
})
