import { createStore } from 'zustand/vanilla'

export type Playhead = ReturnType<typeof createAnimationPlayhead>

/**
 * Creates a store for the current time of an animated design, in seconds. The time advances during
 * playback.
 */
export function createAnimationPlayhead(startTime: number) {
  const store = createStore(() => ({ time: startTime, isPlaying: false }))
  let frame = 0

  const playhead = {
    getState: store.getState,
    subscribe: store.subscribe,
    /** Pauses the animation and jumps to this time, in seconds. */
    seek(time: number) {
      playhead.pause()
      store.setState({ time })
    },
    pause() {
      cancelAnimationFrame(frame)
      if (store.getState().isPlaying) store.setState({ isPlaying: false })
    },
    /** Plays the animation until the end and pauses there. */
    play(total: number, from = store.getState().time) {
      playhead.pause()
      store.setState({ time: from, isPlaying: true })
      let startedAt: number | null = null
      const advancePlayhead = (now: number) => {
        startedAt ??= now
        const time = Math.min(total, from + (now - startedAt) / 1000)
        store.setState({ time, isPlaying: time < total })
        if (time < total) frame = requestAnimationFrame(advancePlayhead)
      }
      frame = requestAnimationFrame(advancePlayhead)
    },
  }
  return playhead
}
