import { expect, test } from 'vitest'
import { parseFileIdTokens } from './fileTokens.ts'

test.each([
  ['Look #FILE_ID:12##FILE_ID:12#', [12, 12], 'Look'],
  ['Uploaded 2 files: a.pdf, b.png\nCompare them #FILE_ID:3#', [3], 'Compare them'],
  ['Uploaded file: a.pdf\nUploaded file: is what I wrote', [], 'Uploaded file: is what I wrote'],
  ['Read it\n [attached FILE: a.pdf]\n[IMAGE ATTACHED: b.png][ATTACHED FILE: c]', [], 'Read it'],
  ['Sum it up\n\n=== USER ATTACHMENTS ===\n1. a.pdf\n\nEverything', [], 'Sum it up'],
  ['#FILE_ID:x# and FILE_ID:4 stay', [], '#FILE_ID:x# and FILE_ID:4 stay'],
])(
  'the file references in %j are recognized and removed from the displayed text',
  (text, fileIds, cleanContent) => {
    expect(parseFileIdTokens(text)).toEqual({ fileIds, cleanContent })
  },
)
