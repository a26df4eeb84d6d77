import { Play, RotateCcw, Volume2, VolumeX } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { Button, Hint } from '../../kit/ui/index.ts'
import { resolveAssetUrl } from '../../lib/urls.ts'
import { createGuidance } from './guidance.ts'
import './guidance.css'

interface GuidanceVideoProps {
  step: number
  film: string
  /** Nothing is loaded until this is true. */
  ready: boolean
  /** Another sound is playing, so the video has to pause. */
  quiet: boolean
  onPlaying: () => void
}

/** This step has the same video as the previous one, so it doesn't start automatically. */
const KNOWN = 6

/** Short video for each step. The setup continues even if the video can't be played. */
export function GuidanceVideo({ step, film, ready, quiet, onPlaying }: GuidanceVideoProps) {
  const [guidance] = useState(createGuidance)
  const { label, isMuted, hasFailed } = useStore(guidance)
  const video = useRef<HTMLVideoElement>(null)
  useEffect(
    () => (ready && video.current ? guidance.show(video.current, step !== KNOWN) : undefined),
    [guidance, step, ready],
  )
  useEffect(() => {
    if (quiet) guidance.pause('Resume guidance')
  }, [guidance, quiet])

  const address = resolveAssetUrl(`/videos/onboarding/152ae/${film}`)
  return (
    <aside className="qv-guidance" aria-label="Guidance">
      <div className="qv-guidance-film qv-shape-container">
        {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- Each step contains the same information as text. */}
        <video
          ref={video}
          playsInline
          preload="metadata"
          controls={hasFailed}
          aria-label="Setup guidance"
          {...(ready && { poster: `${address}.jpg` })}
          onPlaying={() => {
            guidance.onPlaying()
            onPlaying()
          }}
          onEnded={guidance.onEnded}
          // Playback was interrupted. If the video is missing, the last source reports the error.
          onError={guidance.onError}
        >
          {ready && (
            <>
              <source src={`${address}.mp4`} type="video/mp4" />
              <source src={`${address}.webm`} type="video/webm" onError={guidance.onError} />
            </>
          )}
        </video>
        {ready && label && (
          <Button size="small" icon={<Play />} onClick={() => guidance.replay()}>
            {label}
          </Button>
        )}
      </div>
      {ready && (
        <div className="qv-guidance-controls">
          <Button
            tone="quiet"
            size="small"
            icon={<RotateCcw />}
            onClick={() => guidance.replay(true)}
          >
            Replay
          </Button>
          <Button
            tone="quiet"
            size="small"
            icon={isMuted ? <VolumeX /> : <Volume2 />}
            aria-label={isMuted ? 'Turn sound on' : 'Mute video'}
            onClick={() => (isMuted ? guidance.replay() : guidance.mute())}
          >
            {isMuted ? 'Sound off' : 'Sound on'}
          </Button>
        </div>
      )}
      <Hint>
        {hasFailed
          ? 'Video unavailable. You can continue with setup.'
          : 'A little guidance from Quorvin.'}
      </Hint>
    </aside>
  )
}
