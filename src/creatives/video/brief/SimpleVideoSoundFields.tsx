/*
 * Lets the user choose the sound of a simple video and shows the fields that belong to that
 * choice. The choice isn't stored here: it is derived from the project, and a change is turned
 * back into project settings by the matching setter. Narration adds a second select for how the
 * voice is used, which works in the same way and also depends on what the service offers. Silent
 * videos show no further fields.
 */
import {
  HintText,
  Section,
  SelectField,
  TextField,
  type SelectOption,
} from '../../../kit/ui/index.ts'
import { getAudioDrivenModelId } from '../options.ts'
import { getVoiceUsage, setVoiceUsage, type VoiceUsage } from '../projectRecording.ts'
import {
  getSceneSoundOfSimpleVideo,
  setSceneSoundOfSimpleVideo,
  type SceneSound,
} from '../projectSound.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { useIsBriefReadOnly } from './fields.tsx'
import { NarrationPanel } from './NarrationPanel.tsx'
import { LipSyncQualityField } from './lipSyncFields.tsx'

/** The second step of a simple video: no sound, narration, or sound that fits the scene. */
export function SimpleVideoSoundFields() {
  const studio = useVideoStudio()
  const options = useVideo((state) => state.options)
  const sound = useBrief(getSceneSoundOfSimpleVideo)
  // The read-only hook is called inside the props of a select that is rendered every time. Moving
  // that call into one of the conditional parts below would break React's rule that hooks run in
  // the same order on each render.
  return (
    <>
      <SelectField
        label="Audio"
        disabled={useIsBriefReadOnly()}
        options={SOUNDS}
        value={sound}
        onChange={(next) =>
          studio.changeDraft((project) => setSceneSoundOfSimpleVideo(project, next, options))
        }
      />
      {sound === 'narrated' && <NarrationVoiceFields />}
      {sound === 'original' && <SceneSoundField />}
    </>
  )
}

/**
 * Two values steer this part: `usage` is the derived choice shown in the select, and `isLipSyncOn`
 * is the raw setting in the project. The quality field and the warning follow the raw setting, so
 * they can appear while the select shows another use.
 */
function NarrationVoiceFields() {
  const studio = useVideoStudio()
  const options = useVideo((state) => state.options)
  // Only an explicit true counts, so lip sync is unavailable until the options have loaded.
  const isLipSyncAvailable = options?.lip_sync_available === true
  const isAnimationAvailable = getAudioDrivenModelId(options) !== undefined
  const usage = useBrief((project) => getVoiceUsage(project, options))
  // This can be true even if `usage` isn't "lip_sync": a saved brief may combine lip sync with a model
  // that animates the speech. The next change of the brief then turns lip sync off.
  const isLipSyncOn = useBrief(({ production }) => production.lip_sync)
  // A choice that is unavailable stays listed, but disabled, while the draft still uses it, so the
  // saved setting remains visible. For example, if lip sync is unavailable but on in the project,
  // the entry is disabled; if it is also off, the entry becomes false and the filter below removes
  // it.
  const usageOptions: (SelectOption<VoiceUsage> | false)[] = [
    { value: 'voiceover', label: 'Voiceover · no mouth matching' },
    (isAnimationAvailable || usage === 'audio_reference') && {
      value: 'audio_reference',
      label: 'Animate speech · script or recording',
      disabled: !isAnimationAvailable,
    },
    (isLipSyncAvailable || isLipSyncOn) && {
      value: 'lip_sync',
      label: 'Match mouth after video generation',
      disabled: !isLipSyncAvailable,
    },
  ]
  return (
    <>
      <SelectField
        label="How is the voice used?"
        disabled={useIsBriefReadOnly()}
        options={usageOptions.filter((each) => each !== false)}
        value={usage}
        onChange={(next) => studio.changeDraft((project) => setVoiceUsage(project, next, options))}
      />
      {isLipSyncOn && !isLipSyncAvailable && (
        <HintText>
          This saved mouth-matching option is currently unavailable. Choose another voice use.
        </HintText>
      )}
      {isLipSyncOn && (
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
      {usage === 'audio_reference' && (
        <HintText>
          Creates the character animation using your approved audio. Start with a script or
          recording below.
        </HintText>
      )}
      <NarrationPanel />
    </>
  )
}

/**
 * Edits the `audio` text of the project directly. This passes a partial project to `changeDraft`,
 * where the selects above pass an updater function.
 */
function SceneSoundField() {
  const studio = useVideoStudio()
  return (
    <TextField
      label="Scene sound"
      maxLength={1000}
      placeholder="Soft waves and seabirds, no music"
      help="For exact words, choose a script or recording instead."
      disabled={useIsBriefReadOnly()}
      value={useBrief(({ audio }) => audio)}
      onChange={(audio) => studio.changeDraft({ audio })}
    />
  )
}

const SOUNDS: readonly SelectOption<SceneSound>[] = [
  { value: 'silent', label: 'No sound' },
  { value: 'narrated', label: 'Use my script or recording' },
  { value: 'original', label: 'Create scene sound' },
]
