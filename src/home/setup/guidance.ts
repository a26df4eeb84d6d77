import { createStore } from 'zustand/vanilla'

export interface GuidanceState {
  /** Text of the button over the video. Null hides the button. */
  label: string | null
  isMuted: boolean
  hasFailed: boolean
}

const getDomExceptionName = (failure: unknown) =>
  failure instanceof DOMException ? failure.name : ''

/**
 * Controls the video of a setup step. Plays it with sound if the browser allows autoplay with
 * sound.
 */
export function createSetupVideoPlayer() {
  const store = createStore<GuidanceState>(() => ({
    label: 'Play guidance',
    isMuted: false,
    hasFailed: false,
  }))
  let video: HTMLVideoElement | null = null
  /** Number of attempts to play the video. Used to ignore the results of earlier attempts. */
  let latestAttempt = 0
  /**
   * Whether videos play with sound. False after the user has muted one, which also applies to the
   * videos of later steps.
   */
  let wantsSound = true

  async function startVideo(isMuted: boolean, attempt: number) {
    if (!video) return
    video.muted = isMuted
    store.setState({ isMuted, hasFailed: false })
    await video.play()
    if (attempt === latestAttempt) store.setState({ label: isMuted ? 'Play with sound' : null })
  }

  async function playGuidanceVideo(): Promise<void> {
    const attempt = ++latestAttempt
    const isMuted = !wantsSound
    try {
      await startVideo(isMuted, attempt).catch((failure: unknown) => {
        const needsClick = !isMuted && getDomExceptionName(failure) === 'NotAllowedError'
        if (!needsClick || attempt !== latestAttempt) throw failure
        return startVideo(true, attempt)
      })
    } catch (failure) {
      if (attempt !== latestAttempt || getDomExceptionName(failure) === 'AbortError') return
      store.setState(({ hasFailed }) => ({ label: hasFailed ? 'Retry video' : 'Play guidance' }))
    }
  }

  function pauseGuidanceVideo(playButtonLabel?: string): void {
    latestAttempt++
    video?.pause()
    if (playButtonLabel) store.setState({ label: playButtonLabel })
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    pause: pauseGuidanceVideo,

    /** Loads the video of the current step. Returns a function that stops it. */
    loadVideo(player: HTMLVideoElement, shouldAutoplay: boolean): () => void {
      video = player
      pauseGuidanceVideo(shouldAutoplay ? 'Play guidance' : 'Replay guidance')
      store.setState({ hasFailed: false })
      player.load()
      if (shouldAutoplay) void playGuidanceVideo()
      const pauseVideoIfPageHidden = () => {
        if (document.hidden) pauseGuidanceVideo('Resume guidance')
      }
      document.addEventListener('visibilitychange', pauseVideoIfPageHidden)
      return () => {
        document.removeEventListener('visibilitychange', pauseVideoIfPageHidden)
        pauseGuidanceVideo()
      }
    },
    playWithSound({ fromStart = false } = {}): void {
      if (!video) return
      wantsSound = true
      if (store.getState().hasFailed) video.load()
      else if (fromStart || video.ended) video.currentTime = 0
      void playGuidanceVideo()
    },
    mute(): void {
      if (!video) return
      wantsSound = false
      video.muted = true
      store.setState({ isMuted: true, label: 'Play with sound' })
    },
    /** Event handlers for the video element. */
    onPlaying: () =>
      store.setState(({ isMuted }) => ({
        hasFailed: false,
        label: isMuted ? 'Play with sound' : null,
      })),
    onEnded: () => store.setState({ label: 'Watch again' }),
    onError: () => store.setState({ hasFailed: true, label: 'Retry video' }),
  }
}
