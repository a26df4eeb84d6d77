import { expect, test } from 'vitest'
import { RequestError } from '../../lib/http.ts'
import { createFileDetailsStore, type FileDetails } from './fileDetails.ts'
import { readReferencePolicy } from './records.ts'
import { getAttachedFileIds, getReferenceFileError, getReferenceCountError } from './rules.ts'

const MB = 1024 ** 2
const policy = readReferencePolicy({
  types: { 'image/png': 'image', 'video/mp4': 'video', 'model/stl': 'model' },
  limits: { image: 8 * MB, video: '41943040' },
})
const clip: FileDetails = { id: 7, name: 'Roof', mime: 'video/mp4', size: 30 * MB, available: true }

test.each<[string, Partial<FileDetails>, string | null]>([
  ['a clip within the limit', {}, null],
  ['an unsupported type', { mime: 'model/stl', size: 0 }, 'This file type is not supported.'],
  ['an unknown size', { size: 0, available: false }, 'The file size could not be verified.'],
  [
    'a file above the limit',
    { size: 42.25 * MB, available: false },
    'Roof is 42.3 MB. The video reference limit is 40 MB.',
  ],
  ['a file that is still being checked', { available: false }, 'That file is not ready.'],
])('getReferenceFileError returns the first problem of a stored file: %s', (_, facts, fault) => {
  const error = getReferenceFileError({ ...clip, ...facts }, policy)
  if (fault) expect(error).toContain(fault)
  else expect(error).toBe(null)
})

test('up to 12 reference files are allowed, unless the service sets another limit', () => {
  expect(getReferenceCountError(11, policy)).toBe(null)
  expect(getReferenceCountError(12, policy)).toContain('up to 12 references')
  expect(getReferenceCountError(3, { ...policy, max_files: 3 })).toContain('up to 3 references')
  expect(getAttachedFileIds([{ file_id: 7, notes: '' }], 7)).toEqual([7])
  expect(getAttachedFileIds([{ file_id: 7, notes: '' }], 9)).toEqual([7, 9])
})

test('the details of a file are loaded once, and a reload requests only files that weren’t available', async () => {
  const requestedIds: number[] = []
  const answers: (FileDetails | RequestError)[] = []
  const fileStore = createFileDetailsStore((id) => {
    requestedIds.push(id)
    const answer = answers.shift()
    return answer instanceof RequestError ? Promise.reject(answer) : Promise.resolve(answer!)
  })
  const offline = new RequestError('No connection.', 'network')
  answers.push(clip, offline, new RequestError('Gone.', 'http', 404))
  await Promise.all([fileStore.load([7, 8]), fileStore.load([7, 9])])
  expect(requestedIds).toEqual([7, 8, 9])
  expect(fileStore.getState()).toMatchObject({
    7: clip,
    8: { available: false, loadFailed: true },
    9: { available: false, loadFailed: false },
  })
  answers.push({ ...clip, id: 8 })
  await fileStore.reload([7, 8])
  expect(requestedIds).toEqual([7, 8, 9, 8])
  expect(fileStore.getState()[8]).toEqual({ ...clip, id: 8 })
})
