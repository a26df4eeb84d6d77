import { expect, test, vi } from 'vitest'
import { localMessage } from '../localMessage.ts'
import { revokeUnusedPreviewUrls } from './previews.ts'

test('the blob URL of an image preview is revoked when no message displays the image anymore', () => {
  const revoke = vi.spyOn(URL, 'revokeObjectURL').mockImplementation(() => {})
  const withPicture = (id: string, previewUrl: string) => ({
    ...localMessage('user', '', id),
    attachments: [{ name: 'a.png', type: 'image/png', size: 1, previewUrl }],
  })
  const [shownMessage, removedMessage, storedMessage] = [
    withPicture('1', 'blob:kept'),
    withPicture('2', 'blob:gone'),
    withPicture('3', '/api/files/3/preview'),
  ]
  revokeUnusedPreviewUrls(
    [shownMessage, removedMessage, storedMessage],
    [{ ...shownMessage, storedId: 7 }],
  )
  expect(revoke.mock.calls).toEqual([['blob:gone']])
  revoke.mockRestore()
})
