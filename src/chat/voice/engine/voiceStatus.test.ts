import { expect, test } from 'vitest'
import type { ActivityEntry } from '../../engine/records.ts'
import { VoiceStatus } from './voiceStatus.ts'

const SECOND = 1000
const createStatus = (phase: 'transcribing' | 'working' | 'audio' = 'working') => {
  const status = new VoiceStatus(() => {})
  status.begin(phase, 'm-a', 0)
  return status
}
const getDisplayedTexts = (status: VoiceStatus, now: number, isOnline = true) => {
  const { status: line, notice } = status.getPresentation(now, isOnline)
  return [line, notice]
}
const createStep = (more: Partial<ActivityEntry> = {}): ActivityEntry => ({
  status: 'Reading',
  ts: 40 * SECOND,
  ...more,
})

test('a long wait for a spoken answer shows “Still working…”, or “Waiting for an update…” after 45 seconds without progress', () => {
  const status = createStatus()
  expect(getDisplayedTexts(status, 44 * SECOND)).toEqual([null, null])
  expect(getDisplayedTexts(status, 45 * SECOND)).toEqual([
    'Waiting for an update…',
    'Switch to text or keep waiting.',
  ])
  status.reportProgress(createStep(), 40 * SECOND)
  expect(getDisplayedTexts(status, 50 * SECOND)).toEqual([null, 'Still working…'])
  status.modelGroup = 'thinking'
  expect(getDisplayedTexts(status, 50 * SECOND)).toEqual([null, 'Still thinking…'])
  expect(getDisplayedTexts(status, 85 * SECOND)[0]).toBe('Waiting for an update…')

  expect(getDisplayedTexts(createStatus('transcribing'), 1)).toEqual([
    'Transcribing your message…',
    null,
  ])
  expect(getDisplayedTexts(createStatus('transcribing'), 45 * SECOND)[0]).toBe(
    'Waiting for transcription…',
  )
})

test('a thinking model is displayed as working while one of its tools is running', () => {
  const status = createStatus()
  status.modelGroup = 'thinking'
  status.reportProgress(createStep({ category: 'tool', state: 'running' }), 40 * SECOND)
  expect(getDisplayedTexts(status, 50 * SECOND)[1]).toBe('Still working…')
  status.reportProgress(createStep({ category: 'model', sequence: 2 }), 41 * SECOND)
  expect(getDisplayedTexts(status, 50 * SECOND)[1]).toBe('Still thinking…')
})

test('during a spoken answer, a progress step with a future timestamp counts as received now, and older steps are ignored', () => {
  const status = createStatus()
  status.reportProgress(createStep({ ts: 99 * SECOND }), 30 * SECOND)
  expect(status.lastSignalAt).toBe(30 * SECOND)
  status.reportProgress(createStep({ ts: 20 * SECOND }), 31 * SECOND)
  expect(status.lastSignalAt).toBe(30 * SECOND)
  status.disconnected()
  status.reportProgress(createStep({ ts: 20 * SECOND }), 60 * SECOND)
  expect(status.connectionLost).toBe(true)
})

test('while the user waits for a spoken answer, a lost connection is displayed, unless only the audio is still missing', () => {
  expect(getDisplayedTexts(createStatus(), 1, false)).toEqual([
    'Connection interrupted…',
    'Switch to text or stop.',
  ])
  const status = createStatus('audio')
  expect(getDisplayedTexts(status, 45 * SECOND, false)).toEqual([
    'Preparing your voice response…',
    'Read the answer in text.',
  ])
  status.textCompleted()
  expect(getDisplayedTexts(status, 1)[0]).toBe('Your answer is ready. Preparing the audio…')
})

test('a spoken answer that is already playing can’t fail, and a failed one stays failed', () => {
  const status = createStatus()
  status.playbackStarted()
  status.fail('Late.')
  expect(status.phase).toBe('playing')
  status.reset()
  status.fail('Late.')
  expect(status.phase).toBe('idle')
  status.begin('audio', 'm-a', 0)
  status.fail('No sound.')
  status.textStarted()
  status.playbackStarted()
  expect(status.getPresentation(99 * SECOND)).toEqual({
    status: 'No sound.',
    notice: null,
    failed: true,
  })
})
