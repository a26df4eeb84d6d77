import { expect, test } from 'vitest'
import { classifyFileKind } from './fileKind.ts'

test.each([
  ['image/png', 'logo.PSD', 'other'],
  ['', 'Report.HTM', 'html'],
  ['', 'html', 'html'],
  ['application/octet-stream', 'page.html.txt', 'text'],
  ['image/svg+xml', 'mark.svg', 'image'],
  ['application/vnd.openxmlformats-officedocument.wordprocessingml.document', 'x', 'office'],
  ['application/octet-stream', 'sheet.xlsx', 'office'],
  ['', 'env', 'text'],
  ['application/json', 'data', 'text'],
  ['application/zip', 'all.zip', 'other'],
])('a file of type “%s” named %s is shown as %s', (mime, name, kind) => {
  expect(classifyFileKind(mime, name)).toBe(kind)
})
