import { Pause, Play } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { prefersReducedMotion } from '../../../../kit/motion/index.ts'
import { IconButton } from '../../../../kit/ui/index.ts'
import mp4 from './intro.mp4'
import webm from './intro.webm'
import poster from './poster.webp'
import './promo.css'

interface VideoStudioPromoProps {
  /** Whether the Video tab is visible. */
  active: boolean
}

/**
 * The introduction to the Video tab, with a clip. The clip only plays while it is visible and the
 * user hasn't paused it.
 */
export function VideoStudioPromo({ active }: VideoStudioPromoProps) {
  const [isPlaying, setPlaying] = useState(() => !prefersReducedMotion())
  const [isBroken, setBroken] = useState(false)
  const clip = useRef<HTMLVideoElement>(null)
  const shouldPlay = active && isPlaying && !isBroken
  useEffect(() => {
    const video = clip.current
    if (!video || !shouldPlay) return undefined
    const playVideoOrPauseIfPageHidden = () => {
      if (document.hidden) return video.pause()
      // Ignore an AbortError. It means that the clip was paused before it started, not that the
      // browser blocked it.
      video.play().catch((failure: unknown) => {
        if (!(failure instanceof DOMException && failure.name === 'AbortError')) setPlaying(false)
      })
    }
    playVideoOrPauseIfPageHidden()
    document.addEventListener('visibilitychange', playVideoOrPauseIfPageHidden)
    return () => {
      document.removeEventListener('visibilitychange', playVideoOrPauseIfPageHidden)
      video.pause()
    }
  }, [shouldPlay])

  return (
    <div className="qv-video-promo qv-shape-container" data-playing={shouldPlay}>
      {isBroken ? (
        <img src={poster} alt="Quorvin robot ready to help create a video" />
      ) : (
        <video
          ref={clip}
          muted
          loop
          playsInline
          preload="none"
          poster={poster}
          aria-label="Quorvin walking into the Video studio"
        >
          <source src={webm} type="video/webm" />
          <source src={mp4} type="video/mp4" onError={() => setBroken(true)} />
        </video>
      )}
      <p>
        <small>From an idea</small>
        <strong>Make a scene.</strong>
        <span>Tell your story.</span>
      </p>
      <p>
        <small>To a finished video</small>
        <strong>Create your video</strong>
        <span>with Quorvin!</span>
      </p>
      {!isBroken && (
        <IconButton
          icon={isPlaying ? <Pause /> : <Play />}
          label={isPlaying ? 'Pause dashboard video' : 'Play dashboard video'}
          title={isPlaying ? 'Pause preview' : 'Play preview'}
          onClick={() => setPlaying(!isPlaying)}
        />
      )}
    </div>
  )
}
