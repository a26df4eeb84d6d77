/*
 * Builds the sound section of the brief, whose content depends on whether the video is
 * audio-driven. VoiceUseField changes the voice use in the draft, and useIsAudioDriven then
 * decides what the section shows: either a resolution field, or the scene sound choice and the
 * sound direction. Narration and music appear in both cases. The fields defined here keep no state
 * of their own; they read the shared brief and write to it through studio.changeDraft.
 */
import {
  HelpTrigger,
  HintText,
  RadioField,
  Section,
  SelectField,
  TextAreaField,
} from '../../../kit/ui/index.ts'
import { getAudioDrivenModelId } from '../options.ts'
import { mergeProductionSettings } from '../editProject.ts'
import { setVoiceUsage } from '../projectRecording.ts'
import { getSceneSoundInFullEditor, setSceneSound } from '../projectSound.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { ResolutionField, useIsBriefReadOnly } from './fields.tsx'
import { NarrationPanel } from './NarrationPanel.tsx'
import { useIsAudioDriven } from './readinessHooks.ts'

/** The section of the video brief for narration, audio and music. */
export function VideoSoundSection() {
  // A number can signal the same request again by changing, whereas a boolean that is already true
  // could not.
  const openSignal = useVideo((state) => state.openSoundClickCount)
  const isAudioDriven = useIsAudioDriven()
  // The summary is a short fixed text, so it stays "Added" while the user goes on typing a script.
  const summary = useBrief(({ script, audio, production }) => {
    // An approved recording takes precedence over everything else. With a script and speech_id 7
    // the hint is "Approved recording"; with the same script and a speech_id of null it is
    // "Added". The comparison with null means that any number counts as a recording.
    if (production.speech_id !== null) return 'Approved recording'
    return script || audio || production.music_prompt ? 'Added' : 'Optional'
  })
  return (
    <Section title="Sound & narration" hint={summary} openSignal={openSignal}>
      <HintText>
        Choose the sound you want in the first video. You can change and preview the soundtrack
        after rendering.
      </HintText>
      <VoiceUseField />
      {isAudioDriven ? (
        <>
          <HintText>
            Start with a script or recording below. The approved audio guides the animation in each
            scene.
          </HintText>
          {/* The footage is generated from the recording, in this resolution. */}
          <ResolutionField isGenerationSize />
        </>
      ) : (
        <SceneSoundField />
      )}
      <NarrationPanel />
      {!isAudioDriven && <SoundDirectionField />}
      <MusicFields />
    </Section>
  )
}

/**
 * "as const" keeps the values as literal types, so that onChange passes one of these three sounds
 * to setSceneSound and not just any string.
 */
const SOUNDS = [
  { value: 'narrated', label: 'Narrated · spoken script, plus music if requested' },
  {
    value: 'original',
    label: 'Original scene sound · model ambience/dialogue, no Quorvin voice',
  },
  { value: 'silent', label: 'Silent scenes · captions only' },
] as const

/**
 * The selected sound is derived from the whole project by getSceneSoundInFullEditor instead of
 * being read from one setting. setSceneSound is its counterpart for writing, so the two have to
 * agree on how a sound is represented; otherwise the field would show a different choice after a
 * change.
 */
function SceneSoundField() {
  const studio = useVideoStudio()
  return (
    <RadioField
      label="How should the scenes sound?"
      disabled={useIsBriefReadOnly()}
      options={SOUNDS}
      value={useBrief(getSceneSoundInFullEditor)}
      onChange={(sound) => studio.changeDraft((project) => setSceneSound(project, sound))}
    />
  )
}

/** `audio_reference` makes the video "audio-driven": the recording guides its footage. */
const VOICE_USES = [
  { value: 'voiceover', label: 'Narration or separate lip-sync pass' },
  { value: 'audio_reference', label: 'Animate speech · script or recording' },
] as const

/**
 * Lets the user choose how the video uses the narration voice. Hidden if no model can generate
 * video from speech.
 */
function VoiceUseField() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const options = useVideo((state) => state.options)
  // The selected option follows from the project and the service's options together, so the field
  // shows the mode that the rest of the section uses.
  const isAudioDriven = useIsAudioDriven()
  // This return has to stay below the hooks. The options can change between renders, and React
  // requires the same hooks in the same order each time.
  if (getAudioDrivenModelId(options) === undefined) return null
  return (
    <SelectField
      label="Voice use"
      disabled={readOnly}
      options={VOICE_USES}
      value={isAudioDriven ? 'audio_reference' : 'voiceover'}
      onChange={(use) => studio.changeDraft((project) => setVoiceUsage(project, use, options))}
    />
  )
}

/**
 * The audio text is a top-level field of the brief, so a partial object is enough for changeDraft.
 * The music settings below are nested in production and need mergeProductionSettings.
 */
function SoundDirectionField() {
  const studio = useVideoStudio()
  return (
    <TextAreaField
      label="Sound direction · ambience, voices and effects"
      aria-label="Audio direction"
      assistantFieldName="video_audio"
      rows={4}
      maxLength={1000}
      placeholder="E.g. quiet office, subtle keyboard clicks; no music in the hook."
      disabled={useIsBriefReadOnly()}
      value={useBrief(({ audio }) => audio)}
      onChange={(audio) => studio.changeDraft({ audio })}
    />
  )
}

/**
 * The values are stored in the brief as production.music_model. If one is removed here, briefs
 * that still contain it have no matching option, unless MusicFields maps it to "auto" as it does
 * for OLD_MUSIC_MODEL.
 */
const MUSIC_MODELS = [
  { value: 'auto', label: 'Auto · available instrumental model' },
  { value: 'lyria-3-clip-preview', label: 'Google Lyria Clip · short idea' },
  { value: 'lyria-3.5', label: 'Google Lyria 3.5 · longer score' },
]

/**
 * A music model that older video briefs still contain, but that is no longer available. The service
 * replaces it with another one.
 */
const OLD_MUSIC_MODEL = 'eleven-music-v1'

/**
 * An uploaded music file takes priority over generated music, so it locks both the description and
 * the generator. This component doesn't clear them; they stay visible while they are locked.
 */
function MusicFields() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  // The file is selected elsewhere, by the ProductionFileField for music_file_id. Both components
  // share that setting through the brief, so a selection there locks these fields at once.
  const { prompt, model, hasFile } = useBrief(({ production }) => ({
    prompt: production.music_prompt,
    model: production.music_model,
    hasFile: production.music_file_id !== null,
  }))
  // The old model is replaced only for display. A brief with "eleven-music-v1" shows the "Auto"
  // option but keeps its stored value until the user picks another generator, such as "lyria-3.5".
  return (
    <>
      <TextAreaField
        label="Instrumental music for the first version"
        aria-label="Music description"
        beside={
          <HelpTrigger title="Sound & narration" label="Help">
            Spoken script uses Quorvin narration. Original scene sound requests ambience and
            dialogue from the video model and retains its source track when available. Exact speech
            and effects from the video model need review. Music is an instrumental bed generated
            before video shots unless you select an uploaded file.
          </HelpTrigger>
        }
        rows={3}
        maxLength={600}
        placeholder="Optional · e.g. warm retro synth with a gentle build"
        disabled={readOnly || hasFile}
        value={prompt}
        onChange={(music_prompt) =>
          studio.changeDraft((project) => mergeProductionSettings(project, { music_prompt }))
        }
      />
      <SelectField
        label="Music generator"
        disabled={readOnly || hasFile}
        options={MUSIC_MODELS}
        value={model === OLD_MUSIC_MODEL ? 'auto' : model}
        onChange={(music_model) =>
          studio.changeDraft((project) => mergeProductionSettings(project, { music_model }))
        }
      />
      <HintText>
        {hasFile
          ? 'The selected music file in Video choices takes priority.'
          : 'Quorvin will generate this music before video shots. Leave blank for no music.'}{' '}
        Generated effects are paused; use original scene sound or add an uploaded effect in
        Soundtrack. Original scene sound depends on renderer support; review dialogue and ambience.
      </HintText>
    </>
  )
}
