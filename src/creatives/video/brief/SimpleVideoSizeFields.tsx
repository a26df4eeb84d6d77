/*
 * Lays out the length, shape, resolution and model fields, with hints that depend on the sound. If
 * the video is driven by audio, the text describes generation at the selected resolution;
 * otherwise it says that the size affects only the exported file. One limit feeds both the length
 * field and the hint, so the two can't disagree.
 */
import { HintText, Section } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { useVideo } from '../useVideo.ts'
import { AspectRatioField, ResolutionField, VideoLengthField, VideoModelField } from './fields.tsx'
import { useIsAudioDriven } from './readinessHooks.ts'

/** Maximum length of a video, in seconds. Used if the service doesn't report a limit. */
const MAX_SECONDS = 900

/** The third step of a simple video: its length, shape, size and video model. */
export function SimpleVideoSizeFields() {
  // The fallback applies while the options are missing or their limit is null or undefined. A
  // reported 0 would be kept, because `??` doesn't replace it.
  const maxSeconds = useVideo(({ options }) => options?.max_seconds ?? MAX_SECONDS)
  const isAudioDriven = useIsAudioDriven()
  return (
    <>
      <div className="qv-video-fields">
        <VideoLengthField label="Length in seconds" maxSeconds={maxSeconds} />
        <AspectRatioField isSimple />
        <ResolutionField />
        <VideoModelField isSimple />
      </div>
      {!isAudioDriven && (
        <HintText>
          The download size changes only the size of the exported file. An 8-second Simple test uses
          one generated clip.
        </HintText>
      )}
      <HintText>
        Up to {formatVideoDuration(maxSeconds)}. Approving narration sets the suggested length.
      </HintText>
      <Section title="About video size" className="qv-section-quiet">
        <p>
          {isAudioDriven
            ? 'Your video is generated at the selected resolution. Longer recordings are split into sections of up to 30 seconds each.'
            : 'The download size affects only the exported file. Longer videos may use several clips.'}
        </p>
      </Section>
    </>
  )
}

/**
 * Only whole minutes above one minute are converted: 900 becomes 15 with the noun "minute", while
 * 90 and 60 stay in seconds.
 */
const formatVideoDuration = (seconds: number): string =>
  seconds > 60 && seconds % 60 === 0
    ? formatCountWithNoun(seconds / 60, 'minute')
    : formatCountWithNoun(seconds, 'second')
