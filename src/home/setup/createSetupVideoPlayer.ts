import { createStore } from 'zustand/vanilla'

export interface SetupVideoState {
  /**
   * Label of the play button over the video, for example "Watch again" at the end. Null hides the
   * button while the video is playing with sound.
   */
  buttonLabel: string | null
  isMuted: boolean
  hasFailed: boolean
}

const getLabelWhilePlaying = (isMuted: boolean) => (isMuted ? 'Play with sound' : null)

/**
 * Controls the video of a setup step. Plays it with sound if the browser allows autoplay with
 * sound.
 */
export function createSetupVideoPlayer() {
  const { getState, setState, subscribe } = createStore<SetupVideoState>(() => ({
    buttonLabel: 'Play guidance',
    isMuted: false,
    hasFailed: false,
  }))
  let video: HTMLVideoElement | null = null
  /** Incremented when the video is played or paused, to ignore the results of earlier attempts. */
  let latestAttempt = 0
  /**
   * Whether videos play with sound. False after the user has muted one, which also applies to the
   * videos of later steps.
   */
  let wantsSound = true

  async function play(): Promise<void> {
    const attempt = ++latestAttempt
    try {
      if (wantsSound) await startWithSoundIfAllowed(attempt)
      else await start({ isMuted: true }, attempt)
    } catch (failure) {
      if (attempt !== latestAttempt || getDomExceptionName(failure) === 'AbortError') return
      setState(({ hasFailed }) => ({ buttonLabel: hasFailed ? 'Retry video' : 'Play guidance' }))
    }
  }

  /** Browsers can block sound until the user has clicked something on the page. */
  async function startWithSoundIfAllowed(attempt: number) {
    try {
      await start({ isMuted: false }, attempt)
    } catch (failure) {
      const isSoundBlocked = getDomExceptionName(failure) === 'NotAllowedError'
      if (!isSoundBlocked || attempt !== latestAttempt) throw failure
      await start({ isMuted: true }, attempt)
    }
  }

  async function start({ isMuted }: { isMuted: boolean }, attempt: number) {
    if (!video) return
    video.muted = isMuted
    setState({ isMuted, hasFailed: false })
    await video.play()
    if (attempt === latestAttempt) setState({ buttonLabel: getLabelWhilePlaying(isMuted) })
  }

  function pause(buttonLabel?: string): void {
    latestAttempt++
    video?.pause()
    if (buttonLabel) setState({ buttonLabel })
  }

  return {
    getState,
    subscribe,
    pause,

    /** Loads the video of the current step. Returns a function that stops it. */
    loadVideo(newVideo: HTMLVideoElement, shouldAutoplay: boolean): () => void {
      video = newVideo
      pause(shouldAutoplay ? 'Play guidance' : 'Replay guidance')
      setState({ hasFailed: false })
      video.load()
      if (shouldAutoplay) void play()
      const pauseIfPageHidden = () => {
        if (document.hidden) pause('Resume guidance')
      }
      document.addEventListener('visibilitychange', pauseIfPageHidden)
      return () => {
        document.removeEventListener('visibilitychange', pauseIfPageHidden)
        pause()
      }
    },
    playWithSound({ fromStart = false } = {}): void {
      if (!video) return
      wantsSound = true
      if (getState().hasFailed) video.load()
      else if (fromStart || video.ended) video.currentTime = 0
      void play()
    },
    mute(): void {
      if (!video) return
      wantsSound = false
      video.muted = true
      setState({ isMuted: true, buttonLabel: getLabelWhilePlaying(true) })
    },
    /** Event handlers for the video element. */
    onPlaying: () =>
      setState(({ isMuted }) => ({
        hasFailed: false,
        buttonLabel: getLabelWhilePlaying(isMuted),
      })),
    onEnded: () => setState({ buttonLabel: 'Watch again' }),
    onError: () => setState({ hasFailed: true, buttonLabel: 'Retry video' }),
  }
}

const getDomExceptionName = (failure: unknown) =>
  failure instanceof DOMException ? failure.name : ''
