import { createStore } from 'zustand/vanilla'

export type Playhead = ReturnType<typeof createPlayhead>

/** Where a moving design is looked at, in seconds. While it plays it follows the clock. */
export function createPlayhead(startsAt: number) {
  const store = createStore(() => ({ time: startsAt, isPlaying: false }))
  let frame = 0

  const playhead = {
    getState: store.getState,
    subscribe: store.subscribe,
    /** Stops there. */
    seek(time: number) {
      playhead.pause()
      store.setState({ time })
    },
    pause() {
      cancelAnimationFrame(frame)
      if (store.getState().isPlaying) store.setState({ isPlaying: false })
    },
    /** Goes on until the end, where it stays. */
    play(total: number, from = store.getState().time) {
      playhead.pause()
      store.setState({ time: from, isPlaying: true })
      let startedAt: number | null = null
      const go = (now: number) => {
        startedAt ??= now
        const time = Math.min(total, from + (now - startedAt) / 1000)
        store.setState({ time, isPlaying: time < total })
        if (time < total) frame = requestAnimationFrame(go)
      }
      frame = requestAnimationFrame(go)
    },
  }
  return playhead
}
