/*
 * Drives the playhead with a hand-operated frame queue, so that playback time depends only on the
 * timestamps passed in.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createAnimationPlayhead } from './playhead.ts'

afterEach(() => vi.unstubAllGlobals())

test('playing an animated design again during playback doesn’t start a second timer, and playback stops at the end', () => {
  const frames = new Map<number, (now: number) => void>()
  let frameCount = 0
  vi.stubGlobal('requestAnimationFrame', (draw: (now: number) => void) => {
    frames.set(++frameCount, draw)
    return frameCount
  })
  vi.stubGlobal('cancelAnimationFrame', (id: number) => frames.delete(id))
  // The queue is emptied before drawing, so a frame requested while drawing waits for the next
  // run.
  const runFrame = (now: number) => {
    const due = [...frames.values()]
    frames.clear()
    for (const draw of due) draw(now)
    return due.length
  }

  const playhead = createAnimationPlayhead(0.8)
  playhead.play(2)
  runFrame(5000)
  playhead.play(2, 0)
  expect(runFrame(7000)).toBe(1)
  // Time counts from the first frame after the restart, at 7000, so 8500 gives 1.5 seconds. At
  // 9999 it would be 2.999, which is capped at 2.
  expect(runFrame(8500)).toBe(1)
  expect(playhead.getState()).toEqual({ time: 1.5, isPlaying: true })
  runFrame(9999)
  expect(playhead.getState()).toEqual({ time: 2, isPlaying: false })
  playhead.play(2, 0)
  playhead.seek(1)
  expect(runFrame(11_000)).toBe(0)
  expect(playhead.getState()).toEqual({ time: 1, isPlaying: false })
})
