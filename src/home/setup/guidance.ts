import { createStore } from 'zustand/vanilla'

export interface GuidanceState {
  /** What the button over the film says; without words there is none. */
  label: string | null
  isMuted: boolean
  hasFailed: boolean
}

const nameOf = (failure: unknown) => (failure instanceof DOMException ? failure.name : '')

/** Plays the short film of each step, aloud where the device allows that. */
export function createGuidance() {
  const store = createStore<GuidanceState>(() => ({
    label: 'Play guidance',
    isMuted: false,
    hasFailed: false,
  }))
  let video: HTMLVideoElement | null = null
  /** What comes of an earlier start no longer counts. */
  let start = 0
  /** Whoever has turned the sound off keeps it off, on later steps too. */
  let wantsSound = true

  async function begin(isMuted: boolean, current: number) {
    if (!video) return
    video.muted = isMuted
    store.setState({ isMuted, hasFailed: false })
    await video.play()
    if (current === start) store.setState({ label: isMuted ? 'Play with sound' : null })
  }

  async function play(): Promise<void> {
    const current = ++start
    const isMuted = !wantsSound
    try {
      await begin(isMuted, current).catch((failure: unknown) => {
        const needsPress = !isMuted && nameOf(failure) === 'NotAllowedError'
        if (!needsPress || current !== start) throw failure
        return begin(true, current)
      })
    } catch (failure) {
      if (current !== start || nameOf(failure) === 'AbortError') return
      store.setState(({ hasFailed }) => ({ label: hasFailed ? 'Retry video' : 'Play guidance' }))
    }
  }

  function pause(label?: string): void {
    start++
    video?.pause()
    if (label) store.setState({ label })
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    pause,

    /** Takes the sources that the video has now, until the returned function is called. */
    show(player: HTMLVideoElement, startsByItself: boolean): () => void {
      video = player
      pause(startsByItself ? 'Play guidance' : 'Replay guidance')
      store.setState({ hasFailed: false })
      player.load()
      if (startsByItself) void play()
      const onHidden = () => {
        if (document.hidden) pause('Resume guidance')
      }
      document.addEventListener('visibilitychange', onHidden)
      return () => {
        document.removeEventListener('visibilitychange', onHidden)
        pause()
      }
    },
    replay(fromStart = false): void {
      if (!video) return
      wantsSound = true
      if (store.getState().hasFailed) video.load()
      else if (fromStart || video.ended) video.currentTime = 0
      void play()
    },
    mute(): void {
      if (!video) return
      wantsSound = false
      video.muted = true
      store.setState({ isMuted: true, label: 'Play with sound' })
    },
    /** What the video itself reports. */
    onPlaying: () =>
      store.setState(({ isMuted }) => ({
        hasFailed: false,
        label: isMuted ? 'Play with sound' : null,
      })),
    onEnded: () => store.setState({ label: 'Watch again' }),
    onError: () => store.setState({ hasFailed: true, label: 'Retry video' }),
  }
}
