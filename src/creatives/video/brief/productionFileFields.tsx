import { SelectField, type SelectOption } from '../../../kit/ui/index.ts'
import type { FileDetails } from '../../references/fileDetails.ts'
import {
  resetSettingToAutomatic,
  mergeProductionSettings,
  withMainPicture,
  type VideoProject,
} from '../project.ts'
import { useVideoBriefFiles, useProject, useVideoStudio } from '../useVideo.ts'
import { useIsBriefReadOnly } from './fields.tsx'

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

export function SourceImageField() {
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

const FILE_FIELDS = {
  logo_file_id: {
    label: 'End-card logo',
    field: 'video_logo',
    noFileLabel: 'No logo',
    canChoose: isAvailableImage,
  },
  music_file_id: {
    label: 'Music to use',
    field: 'video_music',
    noFileLabel: 'No music',
    canChoose: isAvailableAudio,
  },
}

export function ProductionFileField({ name }: { name: keyof typeof FILE_FIELDS }) {
  const studio = useVideoStudio()
  const { noFileLabel, canChoose, ...fieldProps } = FILE_FIELDS[name]
  const files = useVideoBriefFiles()
  const { chosenId, isManual } = useProject(({ production }) => ({
    chosenId: production[name],
    isManual: production.manual_fields.includes(name),
  }))
  const applyFileChoice = (project: VideoProject, choice: FileChoice) =>
    choice === 'auto'
      ? resetSettingToAutomatic(project, name)
      : mergeProductionSettings(project, { [name]: choice === 'none' ? null : choice }, [name])
  return (
    <SelectField<FileChoice>
      {...fieldProps}
      disabled={useIsBriefReadOnly()}
      options={[
        AUTO,
        { value: 'none', label: noFileLabel },
        ...getFileOptions(files, canChoose, chosenId, 'Selected file — unavailable'),
      ]}
      value={getFileChoice(chosenId, isManual)}
      onChange={(choice) => studio.changeDraft((project) => applyFileChoice(project, choice))}
    />
  )
}
