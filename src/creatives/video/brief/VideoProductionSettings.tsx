import {
  Button,
  CheckboxField,
  HintText,
  Section,
  SelectField,
  TextField,
  type SelectOption,
} from '../../../kit/ui/index.ts'
import type { FileDetails } from '../../references/fileDetails.ts'
import {
  resetSettingToAutomatic,
  mergeProductionSettings,
  withMainPicture,
  type VideoProduction,
  type VideoProject,
} from '../project.ts'
import { withLipSync, withNarration } from '../projectSound.ts'
import { useVideoBriefFiles, useProject, useVideo, useVideoStudio } from '../useVideo.ts'
import { useIsBriefReadOnly } from './fields.tsx'
import { useIsFootageGeneratedFromRecording } from './useGenerationBlockReason.ts'

/**
 * The file that a video setting uses. `auto` lets the service choose one, `none` means that no file
 * is used.
 */
type FileChoice = number | 'auto' | 'none'

const IMAGES = ['image/png', 'image/jpeg', 'image/webp']

export const isAvailableImage = ({ available, mime }: FileDetails): boolean =>
  available && IMAGES.includes(mime)

const isAvailableAudio = ({ available, mime }: FileDetails) =>
  available && mime.startsWith('audio/')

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
      <ProductionFileField name="logo_file_id" />
      <ProductionFileField name="music_file_id" />
      <HintText>
        Use the reference uploader below to add artwork or music. Sample clips remain planning
        references. Screen images can become exact full-frame inserts; Generated device screens may
        differ; use a full-frame insert when exact screen content matters.
      </HintText>
    </Section>
  </div>
)

const AUTO = { value: 'auto', label: 'Use my brief & reference instructions' } as const

/**
 * Returns the options of a select field for files. `canChoose` decides which files are listed. The
 * selected file stays in the list even if it is no longer available.
 */
function getFileOptions(
  files: readonly FileDetails[],
  canChoose: (file: FileDetails) => boolean,
  chosenId: number | null,
  unavailableLabel: string,
): SelectOption<FileChoice>[] {
  const options = files.filter(canChoose).map(({ id, name }) => ({ value: id, label: name }))
  if (chosenId === null || options.some(({ value }) => value === chosenId)) return options
  const isKnown = files.some(({ id }) => id === chosenId)
  return [{ value: chosenId, label: isKnown ? unavailableLabel : 'Loading…' }, ...options]
}

const getFileChoice = (fileId: number | null, isManual: boolean): FileChoice =>
  fileId ?? (isManual ? 'none' : 'auto')

function SourceImageField() {
  const studio = useVideoStudio()
  const files = useVideoBriefFiles()
  const { source, isManual } = useProject(({ source_file_id, production }) => ({
    source: source_file_id,
    isManual: production.manual_fields.includes('source_file_id'),
  }))
  const applyImageChoice = (project: VideoProject, choice: FileChoice) =>
    choice === 'auto'
      ? resetSettingToAutomatic(project, 'source_file_id')
      : withMainPicture(project, choice === 'none' ? null : choice)
  return (
    <SelectField<FileChoice>
      label="Character or product image"
      field="video_source_image"
      help="Choose from images already attached below. Quorvin follows the role you described for each reference."
      disabled={useIsBriefReadOnly()}
      options={[
        AUTO,
        { value: 'none', label: 'No character image' },
        ...getFileOptions(files, isAvailableImage, source, 'Selected image — unavailable'),
      ]}
      value={getFileChoice(source, isManual)}
      onChange={(choice) => studio.changeDraft((project) => applyImageChoice(project, choice))}
    />
  )
}

type Auto<Value> = Value | 'auto'

const ROLES: readonly SelectOption<Auto<VideoProduction['source_role']>>[] = [
  { value: 'auto', label: 'Follow my reference instructions' },
  { value: 'first_frame', label: 'Animate this picture · first shot only' },
  { value: 'subject', label: 'Character / product reference · every generated shot' },
]

function ImageRoleField() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const isAudioDriven = useIsFootageGeneratedFromRecording()
  return (
    <SelectField
      label="How to use this image"
      field="video_source_role"
      help={
        isAudioDriven
          ? 'The selected image guides every generated clip; exact first-frame placement is not guaranteed.'
          : 'For a character or product reference, choose an image of that subject alone. Other images can remain style references.'
      }
      disabled={readOnly || isAudioDriven}
      options={ROLES}
      value={useProject(({ production }) =>
        production.manual_fields.includes('source_role') ? production.source_role : 'auto',
      )}
      onChange={(source_role) =>
        studio.changeDraft((project) =>
          source_role === 'auto'
            ? resetSettingToAutomatic(project, 'source_role')
            : mergeProductionSettings(project, { source_role }, ['source_role']),
        )
      }
    />
  )
}

const NARRATIONS: readonly SelectOption<Auto<VideoProduction['narration']>>[] = [
  { value: 'auto', label: 'Follow my script & audio direction' },
  { value: 'captions', label: 'Silent video · captions only' },
  { value: 'voice', label: 'Quorvin voice · require narration' },
]

function SpokenLinesField() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const isAudioDriven = useIsFootageGeneratedFromRecording()
  return (
    <SelectField
      label="Spoken lines"
      field="video_narration"
      help="Spoken lines are heard; on-screen text is separate. If the voice can’t be prepared, the video stops before any footage is generated. Choose silent captions explicitly if that is what you want."
      disabled={readOnly || isAudioDriven}
      options={NARRATIONS}
      value={useProject(({ production }) =>
        production.manual_fields.includes('narration') ? production.narration : 'auto',
      )}
      onChange={(narration) => studio.changeDraft((project) => withNarration(project, narration))}
    />
  )
}

function LipSyncFields() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const isAudioDriven = useIsFootageGeneratedFromRecording()
  const isOffered = useVideo(({ options }) => options?.lip_sync_available === true)
  const isOn = useProject(({ production }) => production.lip_sync)
  if (isAudioDriven) return null
  return (
    <>
      <CheckboxField
        label="Match a visible speaker’s lips to Quorvin’s voice"
        aria-label="Lip sync visible speakers"
        help={
          isOffered
            ? 'Optional. Only shots with one clearly visible speaker and a fitted spoken line are eligible. Voiceover and montage shots are left alone. The shot plan marks which scenes qualify. Stylized robot faces may not track reliably; review the output. If sync fails, the video stops and retains its source clips.'
            : 'This option becomes available when the lip-sync service is configured. Existing video creation still works.'
        }
        disabled={readOnly || (!isOn && !isOffered)}
        value={isOn}
        onChange={(next) => studio.changeDraft((project) => withLipSync(project, next))}
      />
      {isOn && (
        <LipSyncQualityField help="Prepare and approve full audio before rendering. Try a short sample first for stylized characters." />
      )}
    </>
  )
}

const TIERS: readonly SelectOption<VideoProduction['lip_sync_tier']>[] = [
  { value: 'basic', label: 'Basic' },
  { value: 'advanced', label: 'Advanced' },
]

export function LipSyncQualityField({ help }: { help?: string }) {
  const studio = useVideoStudio()
  return (
    <SelectField
      label="Lip-sync quality"
      help={help}
      disabled={useIsBriefReadOnly()}
      options={TIERS}
      value={useProject(({ production }) => production.lip_sync_tier)}
      onChange={(lip_sync_tier) =>
        studio.changeDraft((project) => mergeProductionSettings(project, { lip_sync_tier }))
      }
    />
  )
}

function EndCardWebsiteField() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const { website, isManual } = useProject(({ production }) => ({
    website: production.website,
    isManual: production.manual_fields.includes('website'),
  }))
  const websiteHint = website ? 'Use this exact address.' : 'No website text.'
  return (
    <TextField
      label="Exact website for end card"
      field="video_website"
      maxLength={190}
      placeholder="Use the address in my instructions"
      help={
        isManual ? websiteHint : 'Uses an address already supplied for this video; never guesses.'
      }
      beside={
        isManual && (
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
        studio.changeDraft((project) =>
          mergeProductionSettings(project, { website: next }, ['website']),
        )
      }
    />
  )
}

const FILE_FIELDS = {
  logo_file_id: {
    label: 'End-card logo',
    field: 'video_logo',
    none: 'No logo',
    isOffered: isAvailableImage,
  },
  music_file_id: {
    label: 'Music to use',
    field: 'video_music',
    none: 'No music',
    isOffered: isAvailableAudio,
  },
}

function ProductionFileField({ name }: { name: keyof typeof FILE_FIELDS }) {
  const studio = useVideoStudio()
  const { none, isOffered, ...words } = FILE_FIELDS[name]
  const files = useVideoBriefFiles()
  const { chosen, isManual } = useProject(({ production }) => ({
    chosen: production[name],
    isManual: production.manual_fields.includes(name),
  }))
  const applyFileChoice = (project: VideoProject, choice: FileChoice) =>
    choice === 'auto'
      ? resetSettingToAutomatic(project, name)
      : mergeProductionSettings(project, { [name]: choice === 'none' ? null : choice }, [name])
  return (
    <SelectField<FileChoice>
      {...words}
      disabled={useIsBriefReadOnly()}
      options={[
        AUTO,
        { value: 'none', label: none },
        ...getFileOptions(files, isOffered, chosen, 'Selected file — unavailable'),
      ]}
      value={getFileChoice(chosen, isManual)}
      onChange={(choice) => studio.changeDraft((project) => applyFileChoice(project, choice))}
    />
  )
}
