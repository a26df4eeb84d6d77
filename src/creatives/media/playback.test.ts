import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { restrictPlaybackToClip, pauseOtherMediaOnPlay, pauseAndSeek } from './playback.ts'

class Player extends EventTarget {
  paused = true
  readyState = 0
  duration = Number.NaN
  currentTime = 0
  know(duration: number) {
    Object.assign(this, { duration, readyState: 1 })
    this.dispatchEvent(new Event('loadedmetadata'))
  }
  play() {
    this.paused = false
    this.dispatchEvent(new Event('play'))
  }
  pause() {
    this.paused = true
  }
}

const createPlayer = () => new Player() as Player & HTMLMediaElement

test('starting a player pauses the previous one', () => {
  const players = [createPlayer(), createPlayer()]
  const removeListeners = players.map(pauseOtherMediaOnPlay)
  for (const player of players) player.play()
  expect(players.map(({ paused }) => paused)).toEqual([true, false])
  for (const stop of removeListeners) stop()
})

test.each([
  [7.5, 6, 5.9],
  [2, 6, 2],
  [-1, 6, 0],
  [3, 0.05, 0],
  [900, Infinity, 900],
])('seeking to %d s in a recording of %d s pauses at %d s', (requestedTime, duration, pausedAt) => {
  const player = createPlayer()
  player.currentTime = 1
  pauseAndSeek(player, requestedTime)
  expect(player.currentTime).toBe(1)
  player.know(duration)
  expect(player.currentTime).toBe(pausedAt)
  player.currentTime = 1
  pauseAndSeek(player, requestedTime)
  expect(player.currentTime).toBe(pausedAt)
})

test('clicking Play before the recording has loaded starts at the requested position', () => {
  const player = createPlayer()
  pauseAndSeek(player, 3)
  player.play()
  player.know(6)
  expect(player).toMatchObject({ paused: false, currentTime: 3 })
})

let frames: (() => void)[] = []
beforeEach(() => {
  frames = []
  vi.stubGlobal('requestAnimationFrame', (next: () => void) => frames.push(next))
  vi.stubGlobal('cancelAnimationFrame', () => (frames = []))
})
afterEach(() => vi.unstubAllGlobals())

const playUntil = (player: Player, time: number) => {
  player.currentTime = time
  frames.splice(0).forEach((draw) => draw())
}

test('playing a clip stops at its last frame and returns to its start', () => {
  const player = createPlayer()
  player.currentTime = 2
  const removeClipLimit = restrictPlaybackToClip(player, { start: 4, end: 8 })
  player.play()
  expect(player.currentTime).toBe(4)
  playUntil(player, 7.95)
  expect(player.paused).toBe(false)
  playUntil(player, 7.97)
  expect([player.paused, player.currentTime]).toEqual([true, 4])
  player.play()
  playUntil(player, 5)
  removeClipLimit()
  playUntil(player, 9)
  expect([player.paused, player.currentTime]).toEqual([false, 9])
})
