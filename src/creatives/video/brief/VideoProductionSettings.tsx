/*
 * Lets the user override production settings that are otherwise left to the service. Each field
 * reads its value from the brief through useBrief and writes it back with studio.changeDraft,
 * passing a function that turns the current project into the changed one. Whether a setting counts
 * as overridden comes from isChosenByUser, not from the stored value, so the two select fields
 * defined here show "auto" for a value that the user didn't choose. Their fields are also locked
 * while the video is audio-driven.
 */
import {
  Button,
  HintText,
  Section,
  SelectField,
  TextField,
  type SelectOption,
} from '../../../kit/ui/index.ts'
import { resetSettingToAutomatic, applyUserChoice, setSourceRole } from '../editProject.ts'
import { isChosenByUser, type VideoProduction } from '../project.ts'
import { setNarration } from '../projectSound.ts'
import { useBrief, useVideoStudio } from '../useVideo.ts'
import { useIsBriefReadOnly } from './fields.tsx'
import { useIsAudioDriven } from './readinessHooks.ts'
import { SourceImageField, ProductionFileField } from './productionFileFields.tsx'
import { LipSyncFields } from './lipSyncFields.tsx'

/** Video settings that the service derives from the brief, unless the user overrides them here. */
export const VideoProductionSettings = () => (
  <div role="group" aria-label="Production settings">
    <Section title="Video choices" hint="optional overrides">
      <HintText>
        Quorvin uses your brief and reference instructions automatically. Change a choice here only
        to override them. Logos, websites and ending cards are optional.
      </HintText>
      <SourceImageField />
      <ImageRoleField />
      <SpokenLinesField />
      <LipSyncFields />
      <EndCardWebsiteField />
      <ProductionFileField setting="logo_file_id" />
      <ProductionFileField setting="music_file_id" />
      <HintText>
        Use the reference uploader below to add artwork or music. Sample clips remain planning
        references. Screen images can become exact full-frame inserts; Generated device screens may
        differ; use a full-frame insert when exact screen content matters.
      </HintText>
    </Section>
  </div>
)

/** "auto" means that the service decides, because the user hasn't selected anything. */
type Auto<Value> = Value | 'auto'

/** Returns the user's choice for a setting, or "auto". */
const useChoice = <Setting extends 'source_role' | 'narration'>(
  setting: Setting,
): Auto<VideoProduction[Setting]> =>
  useBrief((project) => (isChosenByUser(project, setting) ? project.production[setting] : 'auto'))

/**
 * "auto" exists only as a choice in the interface: useChoice substitutes it when reading, and
 * setSourceRole receives it when the user picks it. The type rejects an option with an unknown
 * role, but it doesn't report a role that has no option.
 */
const ROLES: readonly SelectOption<Auto<VideoProduction['source_role']>>[] = [
  { value: 'auto', label: 'Follow my reference instructions' },
  { value: 'first_frame', label: 'Animate this picture · first shot only' },
  { value: 'subject', label: 'Character / product reference · every generated shot' },
]

/**
 * Shows the user's decision rather than the role in effect. If source_role is "subject" but the
 * user didn't choose it, the field shows "Follow my reference instructions".
 */
function ImageRoleField() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  // In an audio-driven video the field stays visible but locked, and its help text explains how
  // the image is used instead. The role in the brief isn't changed by this, so the field still
  // shows it.
  const isAudioDriven = useIsAudioDriven()
  const role = useChoice('source_role')
  return (
    <SelectField
      label="How to use this image"
      assistantFieldName="video_source_role"
      help={
        isAudioDriven
          ? 'The selected image guides every generated clip; exact first-frame placement is not guaranteed.'
          : 'For a character or product reference, choose an image of that subject alone. Other images can remain style references.'
      }
      disabled={readOnly || isAudioDriven}
      options={ROLES}
      value={role}
      onChange={(choice) => studio.changeDraft((project) => setSourceRole(project, choice))}
    />
  )
}

const NARRATIONS: readonly SelectOption<Auto<VideoProduction['narration']>>[] = [
  { value: 'auto', label: 'Follow my script & audio direction' },
  { value: 'captions', label: 'Silent video · captions only' },
  { value: 'voice', label: 'Quorvin voice · require narration' },
]

/**
 * Works like ImageRoleField, but writes through setNarration. That function has to accept "auto"
 * as well as the real narration values, because the choice is passed on unchanged.
 */
function SpokenLinesField() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const isAudioDriven = useIsAudioDriven()
  const narration = useChoice('narration')
  return (
    <SelectField
      label="Spoken lines"
      assistantFieldName="video_narration"
      help="Spoken lines are heard; on-screen text is separate. If the voice can’t be prepared, the video stops before any footage is generated. Choose silent captions explicitly if that is what you want."
      disabled={readOnly || isAudioDriven}
      options={NARRATIONS}
      value={narration}
      onChange={(choice) => studio.changeDraft((project) => setNarration(project, choice))}
    />
  )
}

/**
 * Distinguishes three states: automatic, a chosen address, and a deliberate choice of no address.
 * Emptying the text field goes through applyUserChoice, so it isn't the same as the button, which
 * calls resetSettingToAutomatic and hands the decision back.
 */
function EndCardWebsiteField() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  // This is displayed whether or not the user chose it. An address without a user choice therefore
  // appears in the field, but without the "Use my instructions" button.
  const website = useBrief(({ production }) => production.website)
  // The user can also decide against a website. The field is then empty.
  const isChosen = useBrief((project) => isChosenByUser(project, 'website'))
  // The user's choice has to be checked before the address, because an empty address is ambiguous
  // on its own. Without a choice, an empty field means that a supplied address may be used; with a
  // choice, it gives "No website text."
  const getHelp = () => {
    if (!isChosen) return 'Uses an address already supplied for this video; never guesses.'
    return website ? 'Use this exact address.' : 'No website text.'
  }
  return (
    <TextField
      label="Exact website for end card"
      assistantFieldName="video_website"
      maxLength={190}
      placeholder="Use the address in my instructions"
      help={getHelp()}
      beside={
        isChosen && (
          <Button
            size="small"
            tone="quiet"
            disabled={readOnly}
            onClick={() =>
              studio.changeDraft((project) => resetSettingToAutomatic(project, 'website'))
            }
          >
            Use my instructions
          </Button>
        )
      }
      disabled={readOnly}
      value={website}
      onChange={(next) =>
        studio.changeDraft((project) => applyUserChoice(project, { website: next }))
      }
    />
  )
}
