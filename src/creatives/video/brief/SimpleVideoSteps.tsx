import { ChevronRight } from 'lucide-react'
import { useRef, useState, type ReactNode } from 'react'
import { ControlledDetails } from '../../../kit/motion/index.ts'
import {
  Button,
  HintText,
  Section,
  Toolbar,
  useOpenSectionOnRequest,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun, truncateWithEllipsis } from '../../../lib/text.ts'
import type { VideoProject } from '../project.ts'
import { getSceneSoundOfSimpleVideo, type SceneSound } from '../projectSound.ts'
import { useProject, useVideo } from '../useVideo.ts'
import { AdvancedSettings } from './AdvancedSettings.tsx'
import {
  AspectRatioField,
  BriefSummary,
  getOrientationName,
  getResolutionName,
  ResolutionField,
  VideoLengthField,
  VideoModelField,
  VideoSeriesField,
  VideoTitleField,
} from './fields.tsx'
import { GenerateVideoButton, TestVideoControls } from './GenerateButtons.tsx'
import { OpeningFramePreview } from './OpeningFramePreview.tsx'
import { SimpleVideoIdeaFields } from './SimpleVideoIdeaFields.tsx'
import { SimpleVideoSoundFields } from './SimpleVideoSoundFields.tsx'
import { useIsFootageGeneratedFromRecording } from './useGenerationBlockReason.ts'

/** Form for creating a video in four steps. Only one step is expanded at a time. */
export function SimpleVideoSteps() {
  const { getStepToggleProps, continueToStep, scrollRequests } = useOpenStep()
  return (
    <section className="qv-video-steps" aria-label="Simple video steps">
      <CollapsibleStep
        {...getStepToggleProps('idea')}
        title="1. Your idea"
        hint={<BriefSummary getText={getVideoIdeaPreview} />}
      >
        <SimpleVideoIdeaFields />
        <NextStepButton onClick={() => continueToStep('sound')}>Continue to sound</NextStepButton>
      </CollapsibleStep>
      <CollapsibleStep
        {...getStepToggleProps('sound')}
        title="2. Sound"
        hint={<BriefSummary getText={describeSoundOrRecording} />}
        openRequest={scrollRequests.sound}
      >
        <SimpleVideoSoundFields />
        <NextStepButton onClick={() => continueToStep('size')}>
          Continue to size & length
        </NextStepButton>
      </CollapsibleStep>
      <CollapsibleStep
        {...getStepToggleProps('size')}
        title="3. Size & length"
        hint={<BriefSummary getText={describeVideoFormat} />}
        openRequest={scrollRequests.size}
      >
        <VideoSizeAndLengthFields />
        <NextStepButton onClick={() => continueToStep('review')}>Continue to review</NextStepButton>
      </CollapsibleStep>
      <CollapsibleStep
        {...getStepToggleProps('review')}
        title="4. Preview & generate"
        hint="Still preview, short test or full video"
        openRequest={scrollRequests.review}
      >
        <VideoGenerationStep />
      </CollapsibleStep>
    </section>
  )
}

type StepName = 'idea' | 'sound' | 'size' | 'review'

/**
 * Remembers which step is expanded. Other parts of the video studio can also expand one: "Review
 * audio" the sound, and adding references to a scene the idea.
 */
function useOpenStep() {
  const requests = useVideo(({ soundOpenRequests, referenceOpenRequests }) => ({
    soundOpenRequests,
    referenceOpenRequests,
  }))
  const [handledRequests, setHandledRequests] = useState({
    soundOpenRequests: 0,
    referenceOpenRequests: 0,
  })
  const [openStep, setOpenStep] = useState<StepName | null>(null)
  const haveRequestsChanged =
    requests.soundOpenRequests !== handledRequests.soundOpenRequests ||
    requests.referenceOpenRequests !== handledRequests.referenceOpenRequests
  if (haveRequestsChanged) {
    setHandledRequests(requests)
    // The counters can also be reset to 0. That doesn't expand a step.
    if (requests.soundOpenRequests > handledRequests.soundOpenRequests) setOpenStep('sound')
    if (requests.referenceOpenRequests > handledRequests.referenceOpenRequests) setOpenStep('idea')
  }
  const [continueCounts, setContinueCounts] = useState({ sound: 0, size: 0, review: 0 })
  return {
    getStepToggleProps: (name: StepName) => ({
      isOpen: openStep === name,
      onToggle: () => setOpenStep(openStep === name ? null : name),
    }),
    continueToStep(name: keyof typeof continueCounts) {
      setOpenStep(name)
      setContinueCounts({ ...continueCounts, [name]: continueCounts[name] + 1 })
    },
    /** A step scrolls into view each time its number increases. */
    scrollRequests: {
      ...continueCounts,
      sound: requests.soundOpenRequests + continueCounts.sound,
    },
  }
}

const getVideoIdeaPreview = ({ brief }: VideoProject) =>
  brief.trim() ? truncateWithEllipsis(brief, 85) : 'Describe what you want to see'

const SOUND_LABELS: Record<SceneSound, string> = {
  silent: 'No sound',
  narrated: 'Script or recording',
  original: 'Scene sound',
}

const describeVideoSound = (project: VideoProject) =>
  SOUND_LABELS[getSceneSoundOfSimpleVideo(project)] +
  (project.production.lip_sync ? ' · lip sync' : '')

const describeSoundOrRecording = (project: VideoProject) =>
  project.production.speech_id === null ? describeVideoSound(project) : 'Approved recording'

const describeVideoFormat = ({ duration, aspect_ratio, production }: VideoProject) =>
  `${duration}s · ${getOrientationName(aspect_ratio)} · ${getResolutionName(production)}`

interface StepProps {
  title: string
  hint: ReactNode
  isOpen: boolean
  onToggle: () => void
  /**
   * Number of requests to show this step. The step scrolls into view each time the number
   * increases.
   */
  openRequest?: number
  children: ReactNode
}

function CollapsibleStep({ title, hint, isOpen, onToggle, openRequest, children }: StepProps) {
  const box = useRef<HTMLDivElement>(null)
  useOpenSectionOnRequest(openRequest, box, () => {})
  return (
    <div ref={box}>
      <ControlledDetails
        className="qv-section qv-section-folds qv-shape-container"
        data-panel-section={title}
        open={isOpen}
      >
        <summary
          className="qv-section-title"
          onClick={(event) => {
            event.preventDefault()
            onToggle()
          }}
        >
          <span>{title}</span>
          <small>{hint}</small>
          <ChevronRight size={16} strokeWidth={1.8} aria-hidden="true" />
        </summary>
        <div className="qv-section-body">{children}</div>
      </ControlledDetails>
    </div>
  )
}

const NextStepButton = ({ onClick, children }: { onClick: () => void; children: ReactNode }) => (
  <Toolbar>
    <Button onClick={onClick}>{children}</Button>
  </Toolbar>
)

/** Maximum length of a video, in seconds. Used if the service doesn't report a limit. */
const MAX_SECONDS = 900

const formatVideoDuration = (seconds: number): string =>
  seconds > 60 && seconds % 60 === 0
    ? formatCountWithNoun(seconds / 60, 'minute')
    : formatCountWithNoun(seconds, 'second')

function VideoSizeAndLengthFields() {
  const maxSeconds = useVideo(({ options }) => options?.max_seconds ?? MAX_SECONDS)
  const isAudioDriven = useIsFootageGeneratedFromRecording()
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

function VideoGenerationStep() {
  const recap = useProject(
    (project) =>
      `${project.duration} seconds · ${getOrientationName(project.aspect_ratio)} · ${describeVideoSound(project)}`,
  )
  return (
    <>
      <p>{recap}</p>
      <OpeningFramePreview isTitled />
      <Toolbar>
        <GenerateVideoButton isNextStep />
      </Toolbar>
      <TestVideoControls />
      <Section title="More options">
        <VideoTitleField />
        <VideoSeriesField label="Series / collection" />
        <AdvancedSettings title="More options (optional)" />
      </Section>
    </>
  )
}
