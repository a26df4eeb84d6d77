import { SelectField, type SelectOption } from '../../../kit/ui/index.ts'
import type { FileDetails } from '../../references/fileDetails.ts'
import { resetSettingToAutomatic, applyUserChoice, setMainPicture } from '../editProject.ts'
import { isChosenByUser, type ManualField, type VideoProject } from '../project.ts'
import { useVideoBriefFiles, useBrief, useVideoStudio } from '../useVideo.ts'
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

const FILE_FIELDS = {
  logo_file_id: {
    label: 'End-card logo',
    assistantFieldName: 'video_logo',
    noFileLabel: 'No logo',
    canChoose: isAvailableImage,
  },
  music_file_id: {
    label: 'Music to use',
    assistantFieldName: 'video_music',
    noFileLabel: 'No music',
    canChoose: isAvailableAudio,
  },
}

export function ProductionFileField({ setting }: { setting: keyof typeof FILE_FIELDS }) {
  const fileId = useBrief(({ production }) => production[setting])
  return (
    <BriefFileField
      {...FILE_FIELDS[setting]}
      setting={setting}
      fileId={fileId}
      unavailableLabel="Selected file — unavailable"
      setFileId={(project, newFileId) => applyUserChoice(project, { [setting]: newFileId })}
    />
  )
}

export function SourceImageField() {
  const fileId = useBrief(({ source_file_id }) => source_file_id)
  return (
    <BriefFileField
      label="Character or product image"
      assistantFieldName="video_source_image"
      help="Choose from images already attached below. Quorvin follows the role you described for each reference."
      setting="source_file_id"
      fileId={fileId}
      noFileLabel="No character image"
      unavailableLabel="Selected image — unavailable"
      canChoose={isAvailableImage}
      setFileId={setMainPicture}
    />
  )
}

interface BriefFileFieldProps {
  label: string
  /** The name by which the assistant refers to this field. */
  assistantFieldName: string
  help?: string
  /** The setting in the video brief that contains the file. */
  setting: ManualField
  fileId: number | null
  noFileLabel: string
  /** Displayed if the selected file can't be used anymore. */
  unavailableLabel: string
  canChoose: (file: FileDetails) => boolean
  /** Returns the brief with this file. Null means that the user doesn't want one. */
  setFileId: (project: VideoProject, fileId: number | null) => VideoProject
}

/** Selects one of the files that are attached to the brief, or lets the service choose. */
function BriefFileField({
  setting,
  fileId,
  noFileLabel,
  unavailableLabel,
  canChoose,
  setFileId,
  ...fieldProps
}: BriefFileFieldProps) {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const files = useVideoBriefFiles()
  const isSetByUser = useBrief((project) => isChosenByUser(project, setting))
  const setFileChoice = (project: VideoProject, choice: FileChoice) => {
    if (choice === 'auto') return resetSettingToAutomatic(project, setting)
    return setFileId(project, choice === 'none' ? null : choice)
  }
  return (
    <SelectField<FileChoice>
      {...fieldProps}
      disabled={readOnly}
      options={[
        { value: 'auto', label: 'Use my brief & reference instructions' },
        { value: 'none', label: noFileLabel },
        ...getFileOptions({ files, canChoose, selectedId: fileId, unavailableLabel }),
      ]}
      value={getFileChoice(fileId, isSetByUser)}
      onChange={(choice) => studio.changeDraft((project) => setFileChoice(project, choice))}
    />
  )
}

function getFileChoice(fileId: number | null, isSetByUser: boolean): FileChoice {
  if (fileId !== null) return fileId
  // If the user hasn't decided against a file, the service may still choose one.
  return isSetByUser ? 'none' : 'auto'
}

interface FileOptionsInput extends Pick<BriefFileFieldProps, 'canChoose' | 'unavailableLabel'> {
  files: readonly FileDetails[]
  selectedId: number | null
}

/**
 * Returns an option for each file that can be chosen. The selected file is included even if it is no
 * longer available.
 */
function getFileOptions({
  files,
  canChoose,
  selectedId,
  unavailableLabel,
}: FileOptionsInput): SelectOption<FileChoice>[] {
  const options = files.filter(canChoose).map(({ id, name }) => ({ value: id, label: name }))
  if (selectedId === null || options.some(({ value }) => value === selectedId)) return options
  const hasLoaded = files.some(({ id }) => id === selectedId)
  return [{ value: selectedId, label: hasLoaded ? unavailableLabel : 'Loading…' }, ...options]
}
