import { Play, RotateCcw, Volume2, VolumeX } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { Button, HintText } from '../../kit/ui/index.ts'
import { resolveAssetUrl } from '../../lib/urls.ts'
import { createSetupVideoPlayer } from './createSetupVideoPlayer.ts'
import { STEP, type StepId } from './progress.ts'
import './guidance.css'

interface GuidanceVideoProps {
  step: StepId
  videoName: string
  /** Whether the video can be loaded. False while the user's account is loading. */
  isReady: boolean
  /** True while another sound is playing. The video then pauses. */
  shouldPause: boolean
  onPlaybackStarted: () => void
}

/** Shows a short video for a setup step. The setup also works if the video can't be played. */
export function GuidanceVideo({
  step,
  videoName,
  isReady,
  shouldPause,
  onPlaybackStarted,
}: GuidanceVideoProps) {
  const [player] = useState(createSetupVideoPlayer)
  const { buttonLabel, isMuted, hasFailed } = useStore(player)
  const video = useRef<HTMLVideoElement>(null)
  useEffect(() => {
    if (!isReady || !video.current) return undefined
    // The step for choosing tools has the same video as the previous step.
    const shouldAutoplay = step !== STEP.tools
    return player.loadVideo(video.current, shouldAutoplay)
  }, [player, step, isReady])
  useEffect(() => {
    if (shouldPause) player.pause('Resume guidance')
  }, [player, shouldPause])

  const videoUrl = resolveAssetUrl(`/videos/onboarding/152ae/${videoName}`)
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
          {...(isReady && { poster: `${videoUrl}.jpg` })}
          onPlaying={() => {
            player.onPlaying()
            onPlaybackStarted()
          }}
          onEnded={player.onEnded}
          // The `video` element fires an error if playback is interrupted. If the video file is
          // missing, only the last `source` element fires one.
          onError={player.onError}
        >
          {isReady && (
            <>
              <source src={`${videoUrl}.mp4`} type="video/mp4" />
              <source src={`${videoUrl}.webm`} type="video/webm" onError={player.onError} />
            </>
          )}
        </video>
        {isReady && buttonLabel && (
          <Button size="small" icon={<Play />} onClick={() => player.playWithSound()}>
            {buttonLabel}
          </Button>
        )}
      </div>
      {isReady && (
        <div className="qv-guidance-controls">
          <Button
            tone="quiet"
            size="small"
            icon={<RotateCcw />}
            onClick={() => player.playWithSound({ fromStart: true })}
          >
            Replay
          </Button>
          <Button
            tone="quiet"
            size="small"
            icon={isMuted ? <VolumeX /> : <Volume2 />}
            aria-label={isMuted ? 'Turn sound on' : 'Mute video'}
            onClick={() => (isMuted ? player.playWithSound() : player.mute())}
          >
            {isMuted ? 'Sound off' : 'Sound on'}
          </Button>
        </div>
      )}
      <HintText>
        {hasFailed
          ? 'Video unavailable. You can continue with setup.'
          : 'A little guidance from Quorvin.'}
      </HintText>
    </aside>
  )
}
