import { expect, test } from 'vitest'
import { fileDisplayTitle, getFileKindName, formatRelativeDay } from './fileLabels.ts'

const now = new Date('2026-03-10T12:00:00Z')

test.each([
  ['2026-03-09 13:00:00', 'Today'],
  ['2026-03-11T00:00:00Z', 'Today'],
  ['2026-03-09T11:00:00Z', 'Yesterday'],
  ['2026-03-04T11:00:00Z', '6d ago'],
  // This time falls on the same date in every time zone from Hawaii to New Zealand.
  ['2026-03-03T10:30:00Z', 'Mar 3'],
  ['2025-12-30T10:30:00Z', 'Dec 30, 2025'],
])('a file from %s is labeled "%s"', (time, day) => {
  expect(formatRelativeDay(time, now)).toBe(day)
})

test('a video named “final.mp4” without a title is listed with its date and id instead', () => {
  const film = { id: 412, mime: 'video/mp4', size: 1, created_at: new Date().toISOString() }
  expect(fileDisplayTitle({ ...film, name: 'FINAL.MP4' })).toBe('Video · Today · #412')
  expect(fileDisplayTitle({ ...film, name: 'final-cut.mp4' })).toBe('final-cut.mp4')
  expect(fileDisplayTitle({ ...film, name: 'final.mp4', title: 'Roof' })).toBe('Roof')
})

test.each([
  ['application/vnd.openxmlformats-officedocument.wordprocessingml.document', 'a', 'Word document'],
  ['application/octet-stream', 'Quote.XLSX', 'Excel spreadsheet'],
  ['image/svg+xml', 'harbor.svg', 'SVG image'],
  ['application/octet-stream', 'plan.dwg', 'DWG file'],
  ['audio/mpeg', 'memo', 'Audio'],
])('a file of type %s named "%s" is shown as "%s"', (mime, name, kind) => {
  expect(getFileKindName({ mime, name })).toBe(kind)
})
