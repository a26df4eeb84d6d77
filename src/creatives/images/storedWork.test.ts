/*
 * Stores image work under one scope, discards its draft and reads back what is left, with a Map
 * standing in for the browser's localStorage.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { newImageBrief } from './images.ts'
import {
  storeImageWorkInBrowser,
  buildNewImageWork,
  readStoredImageWork,
  imageBriefDraft,
} from './storedWork.ts'

afterEach(() => vi.unstubAllGlobals())

/**
 * needs_attention puts this job in the "uncertain" phase although its status is "running", so
 * discarding the brief must keep it.
 */
const storedJob = {
  id: 'a',
  session_id: 's',
  status: 'running',
  stage: 'generating',
  needs_attention: true,
  file_id: null,
  message: '',
  submitted_at: 0,
}

// The last column is the prompt and the request ID that remain after discarding. There, undefined
// means that no stored work is left.
test.each([
  ['an unsaved brief is removed', true, null, undefined],
  [
    'an unsaved brief is removed if its request has ended',
    true,
    { ...storedJob, status: 'completed', needs_attention: false },
    undefined,
  ],
  [
    'a request that may still produce a picture is kept without the brief',
    true,
    storedJob,
    ['', 'a'],
  ],
  ['an unchanged brief is kept with its request', false, storedJob, ['A roof', 'a']],
])('discarding an image brief: %s', (_what, dirty, job, left) => {
  const storedValues = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storedValues.get(key) ?? null,
    setItem: (key: string, text: string) => void storedValues.set(key, text),
    removeItem: (key: string) => void storedValues.delete(key),
  })
  storeImageWorkInBrowser('1:11', {
    ...buildNewImageWork(),
    brief: { ...newImageBrief(), prompt: 'A roof' },
    dirty,
    request: job,
  })
  expect(imageBriefDraft.exists('1:11')).toBe(dirty)
  // If dirty is false, this returns early and leaves the stored work as it is.
  imageBriefDraft.discard('1:11')
  const work = readStoredImageWork('1:11')
  expect(work ? [work.brief.prompt, work.request?.id] : undefined).toEqual(left)
  expect(imageBriefDraft.exists('1:11')).toBe(false)
})
