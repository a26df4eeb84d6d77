/*
 * Checks with simulated frames that `StreamingAnswerText` paces text by elapsed time, not by the
 * number of frames drawn.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { StreamingAnswerText } from './answerText.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each([
  ['60 frames a second', 1000 / 60],
  ['4 frames a second', 250],
])('an answer is displayed at the same pace with %s', async (_device, frameMs) => {
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw, frameMs))
  const answer = new StreamingAnswerText()
  answer.push('a'.repeat(1000))
  // Both devices have displayed about 720 characters by now: 60 draws of 12, or 4 draws of 15 ×
  // 12.
  await vi.advanceTimersByTimeAsync(1010)
  expect(answer.getText().length).toBeGreaterThan(700)
  expect(answer.getText().length).toBeLessThan(850)
  await vi.advanceTimersByTimeAsync(2000)
  expect(answer.getText()).toHaveLength(1000)
})
