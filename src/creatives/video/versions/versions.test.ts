import { expect, test } from 'vitest'
import { videoWarningText } from './warningText.ts'

const files = [
  { id: 12, name: 'roof.png' },
  { id: 7, name: 'Take #12.wav' },
]

test.each([
  [
    'production.logo_file_id is empty, logo_file_id too',
    'End-card logo is empty, End-card logo too',
  ],
  ['File #12, file ID 12, file_id=12 and #12', '“roof.png”, “roof.png”, “roof.png” and “roof.png”'],
  ['#123 is another file', '#123 is another file'],
  ['#7 stays quiet', '“Take #12.wav” stays quiet'],
])(
  'video warnings show the names of fields and files instead of their IDs: %s',
  (warning, words) => {
    expect(videoWarningText(warning, files)).toBe(words)
  },
)
