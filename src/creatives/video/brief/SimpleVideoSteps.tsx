import { ChevronRight } from 'lucide-react'
import { useRef, useState, type ReactNode } from 'react'
import { ControlledDetails } from '../../../kit/motion/index.ts'
import {
  Button,
  Hint,
  Section,
  SelectField,
  TextField,
  Toolbar,
  useOpenRequest,
  type SelectOption,
} from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import { drivenModelOf } from '../options.ts'
import {
  simpleSoundOf,
  voiceUseOf,
  withProduction,
  withSimpleSound,
  withSource,
  withVoiceUse,
  type SceneSound,
  type VideoProduction,
  type VideoProject,
  type VoiceUse,
} from '../project.ts'
import { askVideoAssistant } from '../studio/askAssistant.ts'
import { useBriefFiles, useProject, useVideo, useVideoStudio } from '../useVideo.ts'
import { AdvancedSettings } from './AdvancedSettings.tsx'
import { BriefReferences } from './BriefReferences.tsx'
import {
  BriefWords,
  DirectionField,
  FormatField,
  LengthField,
  ModelField,
  SeriesField,
  shapeOf,
  SizeField,
  sizeOf,
  TitleField,
  useReadOnly,
} from './fields.tsx'
import { GenerateButton, TestBlock } from './GenerateButtons.tsx'
import { LookPreview } from './LookPreview.tsx'
import { NarrationPanel } from './NarrationPanel.tsx'
import { isPicture, LipSyncTier } from './ProductionSettings.tsx'
import { useIsDriven } from './useGenerateReason.ts'

type StepName = 'idea' | 'sound' | 'size' | 'review'

/** Creates a video in four steps. Only one step is open at a time. */
export function SimpleVideoSteps() {
  const asked = useVideo(({ soundPresses, referencePresses }) => ({
    soundPresses,
    referencePresses,
  }))
  const [answered, setAnswered] = useState({ soundPresses: 0, referencePresses: 0 })
  const [open, setOpen] = useState<StepName | null>(null)
  if (
    asked.soundPresses !== answered.soundPresses ||
    asked.referencePresses !== answered.referencePresses
  ) {
    setAnswered(asked)
    if (asked.soundPresses > answered.soundPresses) setOpen('sound')
    if (asked.referencePresses > answered.referencePresses) setOpen('idea')
  }
  const [led, setLed] = useState({ sound: 0, size: 0, review: 0 })
  const leadTo = (name: keyof typeof led) => {
    setOpen(name)
    setLed({ ...led, [name]: led[name] + 1 })
  }
  const step = (name: StepName) => ({
    isOpen: open === name,
    onToggle: () => setOpen(open === name ? null : name),
  })
  return (
    <section className="qv-video-steps" aria-label="Simple video steps">
      <Step {...step('idea')} title="1. Your idea" state={<BriefWords of={ideaOf} />}>
        <Idea />
        <Next onClick={() => leadTo('sound')}>Continue to sound</Next>
      </Step>
      <Step
        {...step('sound')}
        title="2. Sound"
        state={<BriefWords of={soundStateOf} />}
        request={asked.soundPresses + led.sound}
      >
        <Sound />
        <Next onClick={() => leadTo('size')}>Continue to size & length</Next>
      </Step>
      <Step
        {...step('size')}
        title="3. Size & length"
        state={<BriefWords of={sizeStateOf} />}
        request={led.size}
      >
        <Size />
        <Next onClick={() => leadTo('review')}>Continue to review</Next>
      </Step>
      <Step
        {...step('review')}
        title="4. Preview & generate"
        state="Still preview, short test or full video"
        request={led.review}
      >
        <Review />
      </Step>
    </section>
  )
}

const ideaOf = ({ brief }: VideoProject) =>
  brief.trim() ? brief.slice(0, 85) : 'Describe what you want to see'

const SOUND_LABELS: Record<SceneSound, string> = {
  silent: 'No sound',
  narrated: 'Script or recording',
  original: 'Scene sound',
}

const soundWords = (project: VideoProject) =>
  SOUND_LABELS[simpleSoundOf(project)] + (project.production.lip_sync ? ' · lip sync' : '')

const soundStateOf = (project: VideoProject) =>
  project.production.speech_id === null ? soundWords(project) : 'Approved recording'

const sizeStateOf = ({ duration, aspect_ratio, production }: VideoProject) =>
  `${duration}s · ${shapeOf(aspect_ratio)} · ${sizeOf(production)}`

interface StepProps {
  title: string
  state: ReactNode
  isOpen: boolean
  onToggle: () => void
  /** The step scrolls into view each time this number increases. */
  request?: number
  children: ReactNode
}

function Step({ title, state, isOpen, onToggle, request, children }: StepProps) {
  const box = useRef<HTMLDivElement>(null)
  useOpenRequest(request, box, () => {})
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
          <small>{state}</small>
          <ChevronRight size={16} strokeWidth={1.8} aria-hidden="true" />
        </summary>
        <div className="qv-section-body">{children}</div>
      </ControlledDetails>
    </div>
  )
}

const Next = ({ onClick, children }: { onClick: () => void; children: ReactNode }) => (
  <Toolbar>
    <Button onClick={onClick}>{children}</Button>
  </Toolbar>
)

function Idea() {
  const studio = useVideoStudio()
  const busy = useVideo((state) => state.busy)
  const hasIdea = useProject(
    ({ brief, references }) => Boolean(brief.trim()) || references.length > 0,
  )
  return (
    <>
      <DirectionField
        label="What should happen?"
        rows={4}
        placeholder="A camera move around my product… or Quorvin looking into the camera and reading my script…"
      />
      <BriefReferences />
      <Picture />
      <Toolbar>
        <Button
          icon="sparkles"
          disabled={busy || !hasIdea}
          onClick={() => void askVideoAssistant(studio, 'simple')}
        >
          Set this up with Quorvin
        </Button>
      </Toolbar>
      {!hasIdea && <Hint>Add an idea or reference to enable Quorvin setup.</Hint>}
      <Hint>Or choose the sound and settings yourself below.</Hint>
    </>
  )
}

const ROLES: readonly SelectOption<VideoProduction['source_role']>[] = [
  { value: 'first_frame', label: 'Animate this picture' },
  { value: 'subject', label: 'Keep this subject across clips' },
]

function Picture() {
  const studio = useVideoStudio()
  const readOnly = useReadOnly()
  const isDriven = useIsDriven()
  const pictures = useBriefFiles().filter(isPicture)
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
          onChange={(file) => studio.change((project) => withSource(project, file))}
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
              studio.change((project) => withProduction(project, { source_role }, ['source_role']))
            }
            help={
              isDriven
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

function Sound() {
  const studio = useVideoStudio()
  const options = useVideo((state) => state.options)
  const sound = useProject(simpleSoundOf)
  return (
    <>
      <SelectField
        label="Audio"
        disabled={useReadOnly()}
        options={SOUNDS}
        value={sound}
        onChange={(next) => studio.change((project) => withSimpleSound(project, next, options))}
      />
      {sound === 'narrated' && <Voice />}
      {sound === 'original' && <SceneSoundField />}
    </>
  )
}

function Voice() {
  const studio = useVideoStudio()
  const options = useVideo((state) => state.options)
  const canSync = options?.lip_sync_available === true
  const canDrive = drivenModelOf(options) !== undefined
  const { use, isSynced } = useProject((project) => ({
    use: voiceUseOf(project, options),
    isSynced: project.production.lip_sync,
  }))
  const uses: (SelectOption<VoiceUse> | false)[] = [
    { value: 'voiceover', label: 'Voiceover · no mouth matching' },
    (canDrive || use === 'audio_reference') && {
      value: 'audio_reference',
      label: 'Animate speech · script or recording',
      disabled: !canDrive,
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
        disabled={useReadOnly()}
        options={uses.filter((each) => each !== false)}
        value={use}
        onChange={(next) => studio.change((project) => withVoiceUse(project, next, options))}
      />
      {isSynced && !canSync && (
        <Hint>
          This saved mouth-matching option is currently unavailable. Choose another voice use.
        </Hint>
      )}
      {isSynced && (
        <>
          <LipSyncTier />
          <Section title="Robots and drawn characters" className="qv-section-quiet">
            <p>
              Mouth matching works best with one clearly visible face. Test a robot or stylized face
              with an 8-second preview before making a longer video.
            </p>
          </Section>
        </>
      )}
      {use === 'audio_reference' && (
        <Hint>
          Creates the character animation using your approved audio. Start with a script or
          recording below.
        </Hint>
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
      disabled={useReadOnly()}
      value={useProject(({ audio }) => audio)}
      onChange={(audio) => studio.change({ audio })}
    />
  )
}

/** In seconds. Used if the service doesn't report a limit. */
const MAX_SECONDS = 900

const lengthOf = (seconds: number): string =>
  seconds > 60 && seconds % 60 === 0 ? plural(seconds / 60, 'minute') : plural(seconds, 'second')

function Size() {
  const most = useVideo(({ options }) => options?.max_seconds ?? MAX_SECONDS)
  const isDriven = useIsDriven()
  return (
    <>
      <div className="qv-video-fields">
        <LengthField label="Length in seconds" most={most} />
        <FormatField isSimple />
        <SizeField />
        <ModelField isSimple />
      </div>
      {!isDriven && (
        <Hint>
          The download size changes only the size of the exported file. An 8-second Simple test uses
          one generated clip.
        </Hint>
      )}
      <Hint>Up to {lengthOf(most)}. Approving narration sets the suggested length.</Hint>
      <Section title="About video size" className="qv-section-quiet">
        <p>
          {isDriven
            ? 'Your video is generated in the selected resolution. Longer videos use consecutive slices of your recording, of up to 30 seconds each.'
            : 'The download size affects only the exported file. Longer videos may use several clips.'}
        </p>
      </Section>
    </>
  )
}

function Review() {
  const recap = useProject(
    (project) =>
      `${project.duration} seconds · ${shapeOf(project.aspect_ratio)} · ${soundWords(project)}`,
  )
  return (
    <>
      <p>{recap}</p>
      <LookPreview isTitled />
      <Toolbar>
        <GenerateButton isNext />
      </Toolbar>
      <TestBlock />
      <Section title="More options">
        <TitleField />
        <SeriesField label="Series / collection" />
        <AdvancedSettings title="More options (optional)" />
      </Section>
    </>
  )
}
