import { ChevronRight } from 'lucide-react'
import { useRef, useState, type ReactNode } from 'react'
import { ControlledDetails } from '../../../kit/motion/index.ts'
import {
  Button,
  HintText,
  Section,
  SelectField,
  TextField,
  Toolbar,
  useOpenSectionOnRequest,
  type SelectOption,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun, truncateWithEllipsis } from '../../../lib/text.ts'
import { getAudioReferenceVideoModelId } from '../options.ts'
import {
  getSceneSoundOfSimpleVideo,
  getVoiceUsage,
  mergeProductionSettings,
  withSoundOfSimpleVideo,
  withMainPicture,
  withVoiceUsage,
  type SceneSound,
  type VideoProduction,
  type VideoProject,
  type VoiceUse,
} from '../project.ts'
import { askVideoAssistant } from '../studio/askAssistant.ts'
import { useVideoBriefFiles, useProject, useVideo, useVideoStudio } from '../useVideo.ts'
import { AdvancedSettings } from './AdvancedSettings.tsx'
import { VideoBriefReferences } from './VideoBriefReferences.tsx'
import {
  BriefSummary,
  CreativeDirectionField,
  AspectRatioField,
  VideoLengthField,
  VideoModelField,
  VideoSeriesField,
  getOrientationName,
  ResolutionField,
  getResolutionName,
  VideoTitleField,
  useIsBriefReadOnly,
} from './fields.tsx'
import { GenerateVideoButton, TestVideoControls } from './GenerateButtons.tsx'
import { OpeningFramePreview } from './OpeningFramePreview.tsx'
import { NarrationPanel } from './NarrationPanel.tsx'
import { isAvailableImage, LipSyncQualityField } from './VideoProductionSettings.tsx'
import { useIsFootageGeneratedFromRecording } from './useGenerationBlockReason.ts'

type StepName = 'idea' | 'sound' | 'size' | 'review'

/** Form for creating a video in four steps. Only one step is expanded at a time. */
export function SimpleVideoSteps() {
  const requests = useVideo(({ soundOpenRequests, referenceOpenRequests }) => ({
    soundOpenRequests,
    referenceOpenRequests,
  }))
  const [handledRequests, setHandledRequests] = useState({
    soundOpenRequests: 0,
    referenceOpenRequests: 0,
  })
  const [openStep, setOpenStep] = useState<StepName | null>(null)
  if (
    requests.soundOpenRequests !== handledRequests.soundOpenRequests ||
    requests.referenceOpenRequests !== handledRequests.referenceOpenRequests
  ) {
    setHandledRequests(requests)
    if (requests.soundOpenRequests > handledRequests.soundOpenRequests) setOpenStep('sound')
    if (requests.referenceOpenRequests > handledRequests.referenceOpenRequests) setOpenStep('idea')
  }
  const [requestCounts, setRequestCounts] = useState({ sound: 0, size: 0, review: 0 })
  const continueToStep = (name: keyof typeof requestCounts) => {
    setOpenStep(name)
    setRequestCounts({ ...requestCounts, [name]: requestCounts[name] + 1 })
  }
  const getStepToggleProps = (name: StepName) => ({
    isOpen: openStep === name,
    onToggle: () => setOpenStep(openStep === name ? null : name),
  })
  return (
    <section className="qv-video-steps" aria-label="Simple video steps">
      <CollapsibleStep
        {...getStepToggleProps('idea')}
        title="1. Your idea"
        hint={<BriefSummary getText={getVideoIdeaPreview} />}
      >
        <VideoIdeaFields />
        <NextStepButton onClick={() => continueToStep('sound')}>Continue to sound</NextStepButton>
      </CollapsibleStep>
      <CollapsibleStep
        {...getStepToggleProps('sound')}
        title="2. Sound"
        hint={<BriefSummary getText={describeSoundOrRecording} />}
        openRequest={requests.soundOpenRequests + requestCounts.sound}
      >
        <VideoSoundFields />
        <NextStepButton onClick={() => continueToStep('size')}>
          Continue to size & length
        </NextStepButton>
      </CollapsibleStep>
      <CollapsibleStep
        {...getStepToggleProps('size')}
        title="3. Size & length"
        hint={<BriefSummary getText={describeVideoFormat} />}
        openRequest={requestCounts.size}
      >
        <VideoSizeAndLengthFields />
        <NextStepButton onClick={() => continueToStep('review')}>Continue to review</NextStepButton>
      </CollapsibleStep>
      <CollapsibleStep
        {...getStepToggleProps('review')}
        title="4. Preview & generate"
        hint="Still preview, short test or full video"
        openRequest={requestCounts.review}
      >
        <VideoGenerationStep />
      </CollapsibleStep>
    </section>
  )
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

function VideoIdeaFields() {
  const studio = useVideoStudio()
  const busy = useVideo((state) => state.busy)
  const hasIdea = useProject(
    ({ brief, references }) => Boolean(brief.trim()) || references.length > 0,
  )
  return (
    <>
      <CreativeDirectionField
        label="What should happen?"
        rows={4}
        placeholder="A camera move around my product… or Quorvin looking into the camera and reading my script…"
      />
      <VideoBriefReferences />
      <VideoPictureFields />
      <Toolbar>
        <Button
          icon="sparkles"
          disabled={busy || !hasIdea}
          onClick={() => void askVideoAssistant(studio, 'simple')}
        >
          Set this up with Quorvin
        </Button>
      </Toolbar>
      {!hasIdea && <HintText>Add an idea or reference to enable Quorvin setup.</HintText>}
      <HintText>Or choose the sound and settings yourself below.</HintText>
    </>
  )
}

const ROLES: readonly SelectOption<VideoProduction['source_role']>[] = [
  { value: 'first_frame', label: 'Animate this picture' },
  { value: 'subject', label: 'Keep this subject across clips' },
]

function VideoPictureFields() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const isAudioDriven = useIsFootageGeneratedFromRecording()
  const pictures = useVideoBriefFiles().filter(isAvailableImage)
  const { source, role } = useProject(({ source_file_id, production }) => ({
    source: source_file_id,
    role: production.source_role,
  }))
  return (
    <>
      {pictures.length > 0 && (
        <SelectField
          label="Picture to use"
          disabled={readOnly}
          options={[
            { value: null, label: 'No picture · use my description' },
            ...pictures.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          value={source}
          onChange={(file) => studio.changeDraft((project) => withMainPicture(project, file))}
        />
      )}
      {source !== null && (
        <Section title="How to use this picture" className="qv-section-quiet">
          <SelectField
            label="Picture role"
            disabled={readOnly}
            options={ROLES}
            value={role}
            onChange={(source_role) =>
              studio.changeDraft((project) =>
                mergeProductionSettings(project, { source_role }, ['source_role']),
              )
            }
            help={
              isAudioDriven
                ? 'This picture guides each generated clip; it is not a guaranteed exact first frame.'
                : 'Keeping a subject across clips requires a compatible generator. Your selected generator will not change automatically.'
            }
          />
        </Section>
      )}
    </>
  )
}

const SOUNDS: readonly SelectOption<SceneSound>[] = [
  { value: 'silent', label: 'No sound' },
  { value: 'narrated', label: 'Use my script or recording' },
  { value: 'original', label: 'Create scene sound' },
]

function VideoSoundFields() {
  const studio = useVideoStudio()
  const options = useVideo((state) => state.options)
  const sound = useProject(getSceneSoundOfSimpleVideo)
  return (
    <>
      <SelectField
        label="Audio"
        disabled={useIsBriefReadOnly()}
        options={SOUNDS}
        value={sound}
        onChange={(next) =>
          studio.changeDraft((project) => withSoundOfSimpleVideo(project, next, options))
        }
      />
      {sound === 'narrated' && <NarrationVoiceFields />}
      {sound === 'original' && <SceneSoundField />}
    </>
  )
}

function NarrationVoiceFields() {
  const studio = useVideoStudio()
  const options = useVideo((state) => state.options)
  const canSync = options?.lip_sync_available === true
  const canAnimateSpeech = getAudioReferenceVideoModelId(options) !== undefined
  const { use, isSynced } = useProject((project) => ({
    use: getVoiceUsage(project, options),
    isSynced: project.production.lip_sync,
  }))
  const uses: (SelectOption<VoiceUse> | false)[] = [
    { value: 'voiceover', label: 'Voiceover · no mouth matching' },
    (canAnimateSpeech || use === 'audio_reference') && {
      value: 'audio_reference',
      label: 'Animate speech · script or recording',
      disabled: !canAnimateSpeech,
    },
    (canSync || isSynced) && {
      value: 'lip_sync',
      label: 'Match mouth after video generation',
      disabled: !canSync,
    },
  ]
  return (
    <>
      <SelectField
        label="How is the voice used?"
        disabled={useIsBriefReadOnly()}
        options={uses.filter((each) => each !== false)}
        value={use}
        onChange={(next) => studio.changeDraft((project) => withVoiceUsage(project, next, options))}
      />
      {isSynced && !canSync && (
        <HintText>
          This saved mouth-matching option is currently unavailable. Choose another voice use.
        </HintText>
      )}
      {isSynced && (
        <>
          <LipSyncQualityField />
          <Section title="Robots and cartoons" className="qv-section-quiet">
            <p>
              Mouth matching works best with one clearly visible face. Test a robot or stylized face
              with an 8-second preview before making a longer video.
            </p>
          </Section>
        </>
      )}
      {use === 'audio_reference' && (
        <HintText>
          Creates the character animation using your approved audio. Start with a script or
          recording below.
        </HintText>
      )}
      <NarrationPanel />
    </>
  )
}

function SceneSoundField() {
  const studio = useVideoStudio()
  return (
    <TextField
      label="Scene sound"
      maxLength={1000}
      placeholder="Soft waves and seabirds, no music"
      help="For exact words, choose a script or recording instead."
      disabled={useIsBriefReadOnly()}
      value={useProject(({ audio }) => audio)}
      onChange={(audio) => studio.changeDraft({ audio })}
    />
  )
}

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
