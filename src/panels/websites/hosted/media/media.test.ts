/*
 * Checks the pure helpers of the media module against fixed inputs: which image paths resolve to a
 * URL on the site, how sizes are formatted, and which uploads are accepted.
 */
import { expect, test } from 'vitest'
import { isValidImageUpload, mediaItemUrl, formatFileSize } from './media.ts'

test.each([
  ['/uploads/roof.jpg', 'https://storm.example/uploads/roof.jpg'],
  ['/assets/lw/logo.png', 'https://storm.example/assets/lw/logo.png'],
  ['/uploads/../admin/x', ''],
  ['/uploads/a\\b', ''],
  ['//other.example/uploads/x', ''],
  ['https://other.example/uploads/x', ''],
])('the path %j of a website’s image becomes the URL %j', (url_path, address) => {
  expect(mediaItemUrl({ url_path }, 'https://storm.example')).toBe(address)
})

test('the sizes of a website’s images are formatted, and uploads over 8 MB are rejected', () => {
  // 1536 / 1024 gives 1.5 KB, 1,048,576 is the first size shown in MB, and null gives an empty
  // text.
  const texts = [1536, 1_048_576, null].map((size_bytes) => formatFileSize({ size_bytes }))
  expect(texts).toEqual(['1.5 KB', '1.0 MB', ''])
  expect(isValidImageUpload({ type: 'image/png', size: 8_388_608 })).toBe(true)
  expect(isValidImageUpload({ type: 'image/png', size: 8_388_609 })).toBe(false)
  expect(isValidImageUpload({ type: 'image/svg+xml', size: 10 })).toBe(false)
})
