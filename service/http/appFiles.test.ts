import { expect, test } from 'vitest'
import { isAppFile } from './appFiles.ts'

test.each([
  ['/assets/index.js', true],
  ['/images/tool-heroes/files-hero-1.png', true],
  ['/quorvin-icon.png', true],
  ['/@vite/client', true],
  ['/images/people/1.png', false],
  ['/login', false],
  ['/api/files', false],
  ['/sources', false],
])('%s is a file of the app: %s', (path, isOwn) => {
  expect(isAppFile(path)).toBe(isOwn)
})
