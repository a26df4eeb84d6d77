import { useState } from 'react'
import { FileLibraryPicker } from '../../../files/index.ts'
import type { Action } from '../../../kit/data/index.ts'
import { useStore } from '../../../kit/data/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import {
  Button,
  SelectFilesButton,
  HintText,
  PlainList,
  ActionError,
  Section,
  SelectField,
  ServiceDownload,
  TextAreaField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { ReferenceFileThumb } from '../../media/ReferenceFileThumb.tsx'
import { LAST_FRAME_S } from '../../media/VideoPosterFrame.tsx'
import { fileDetails } from '../../references/fileDetails.ts'
import type { ShotEdit } from '../edits.ts'
import { getRenderPlan } from '../renders.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useVideoBriefFiles, useVideoStudio } from '../useVideo.ts'
import { changeEditedShot } from './changeEdits.ts'
import { SavedFramePicker } from './SavedFramePicker.tsx'
import type { StepProps } from './ShotEditor.tsx'
import {
  isImageOrVideo,
  getShotReferenceError,
  TOO_MANY_REFERENCES,
  hasStartingFrame,
  hasMaxShotReferences,
  getShotReferenceFileIds,
  countShotReferences,
  buildRemoveReferenceChange,
  getChangesToAddReference,
  buildReferenceRoleChange,
} from './shotRules.ts'
import { uploadFileForMovie } from './uploadFileForMovie.ts'
import { useShotEdit, useStateUntilMovieEditChanges } from './useEdits.ts'

interface ReferencesStepProps extends StepProps {
  render: VideoRender
  upload: Action
}

interface ChosenFile {
  id: number
  name: string
  mime: string
}

const STARTING =
  'Choose or upload another image to replace the starting frame. Only one starting frame is used.'

/** Lets the user choose pictures and frames that guide the new footage of a shot. */
export function ShotReferencesStep({
  shotDetails,
  lockReason,
  render,
  upload,
}: ReferencesStepProps) {
  const studio = useVideoStudio()
  const [isPicking, setPicking] = useState(false)
  const [errorMessage, setErrorMessage] = useStateUntilMovieEditChanges<string>()
  const { count, full, isStart } = useShotEdit((edit) => ({
    count: countShotReferences(edit),
    full: hasMaxShotReferences(edit),
    isStart: hasStartingFrame(edit),
  }))
  const isDisabled = lockReason !== null || (full && !isStart)

  const addShotReference = (file: ChosenFile) => {
    const { shotEdit, still } = studio.getState()
    if (!shotEdit) return
    const error = still?.requestedAt
      ? 'Wait for the draft frame before changing references.'
      : getShotReferenceError(shotEdit.current, file)
    setErrorMessage(error)
    if (error) return
    const change = getChangesToAddReference(shotEdit.current, file)
    if (Object.keys(change).length > 0) changeEditedShot(studio, change)
    setPicking(false)
  }
  const uploadShotReference = (file: File) => {
    setErrorMessage(null)
    const editAtStart = studio.getState().shotEdit?.original
    void upload.run('upload', file.name, async () => {
      const stored = await uploadFileForMovie(studio, file, { kinds: ['image', 'video'] })
      // Don't add the file if the user has opened another shot during the upload. It is still
      // available in My Files.
      if (studio.getState().shotEdit?.original === editAtStart) addShotReference(stored)
    })
  }
  const frameTime = Math.min(LAST_FRAME_S, shotDetails.start + 0.5).toFixed(1)
  const status = lockReason ?? (isStart ? STARTING : full && TOO_MANY_REFERENCES)

  return (
    <Section title="3 · Visual references" hint={`${count} extra selected`}>
      <Toolbar>
        <SelectFilesButton
          size="small"
          accept="image/png,image/jpeg,image/webp,video/mp4,video/quicktime,video/webm"
          busy={upload.busy}
          disabled={isDisabled}
          onFiles={([file]) => file && uploadShotReference(file)}
        >
          {isStart ? 'Upload replacement starting frame' : 'Upload a corrected frame or reference'}
        </SelectFilesButton>
        <Button size="small" icon="folder" disabled={isDisabled} onClick={() => setPicking(true)}>
          Choose from My Files
        </Button>
        {render.file_id && (
          <ServiceDownload
            size="small"
            href={`${path`/api/creatives/videos/assets/${render.file_id}/frame`}?at=${frameTime}`}
          >
            Download current frame
          </ServiceDownload>
        )}
      </Toolbar>
      <ActionError>{upload.error ?? (isPicking ? null : errorMessage)}</ActionError>
      {status && <HintText role="status">{status}</HintText>}
      <ShotReferencePicker render={render} lockReason={lockReason} onChoose={addShotReference} />
      <div className="qv-shot-step">
        <strong>Additional visual references · {count} selected</strong>
        <HintText>
          The character image is applied automatically when selected in the Brief. Add up to two
          more images or saved clip frames. A video reference supplies a still frame, not its motion
          or sound.
        </HintText>
        <CharacterImageNotice render={render} isReplaced={isStart} />
      </div>
      <div className="qv-shot-references">
        <SelectedShotReferences lockReason={lockReason} />
        <SavedFramePicker render={render} isLocked={lockReason !== null} />
      </div>
      <ReferenceNotesField lockReason={lockReason} />
      <HintText>
        A visual reference guides the regenerated shot. Animate this frame uses the selected still
        as the starting frame; later frames can change. Regeneration changes the whole clip.
      </HintText>
      <FileLibraryPicker
        isOpen={isPicking}
        title="Choose a frame or reference"
        selectionError={errorMessage}
        onSelect={({ id, name, title, mime, size }) => {
          const file = { id, name: title || name || `Reference ${id}`, mime }
          fileDetails.add({ ...file, size, available: true })
          addShotReference(file)
        }}
        onClose={() => {
          setErrorMessage(null)
          setPicking(false)
        }}
      />
    </Section>
  )
}

/**
 * Returns the file ID of the picture that shows the video's character. The service uses it
 * automatically, so the user doesn't have to select it.
 */
const getCharacterImageId = (render: VideoRender): number | null => {
  const plan = getRenderPlan(render)
  return plan?.settings.source_role === 'subject' ? plan.source_file_id : null
}

function CharacterImageNotice({
  render,
  isReplaced,
}: {
  render: VideoRender
  isReplaced: boolean
}) {
  const character = getCharacterImageId(render)
  const name = useVideoBriefFiles().find(({ id }) => id === character)?.name || 'Character image'
  if (character === null) return null
  return (
    <div className="qv-shot-character qv-shape-container">
      <strong>
        {isReplaced ? 'Exact first frame selected' : 'Character image applied automatically'}
      </strong>
      <HintText>
        {isReplaced
          ? 'The separate character reference is replaced by your chosen starting frame. Later frames may drift.'
          : name}
      </HintText>
    </div>
  )
}

interface BriefMediaProps {
  render: VideoRender
  lockReason: string | null
  onChoose: (file: ChosenFile) => void
}

/** Lets the user choose references from the media that is already attached to the video brief. */
function ShotReferencePicker({ render, lockReason, onChoose }: BriefMediaProps) {
  const files = useVideoBriefFiles().filter(isImageOrVideo)
  const selectedIds = useShotEdit(getShotReferenceFileIds)
  const { full, isStart } = useShotEdit((edit) => ({
    full: hasMaxShotReferences(edit),
    isStart: hasStartingFrame(edit),
  }))
  const character = isStart ? null : getCharacterImageId(render)
  if (files.length === 0) return null
  const reason =
    lockReason ?? (isStart ? 'Replace the starting frame' : full ? TOO_MANY_REFERENCES : undefined)
  return (
    <div className="qv-shot-step">
      <strong>Brief media · optional for this shot</strong>
      <HintText>
        These files are already attached to the video Brief. Choose one only when you want the
        renderer to use it as an additional visual reference for this shot. The character image
        shown as automatic is already applied; you do not need to select it. Video files provide a
        sampled still frame.
      </HintText>
      <PlainList className="qv-shot-files">
        {files.map(({ id, name, mime }) => {
          const isAutomatic = id === character
          const isSelected = isAutomatic || selectedIds.includes(id)
          return (
            <li key={id}>
              <span className="qv-shot-file">
                <ReferenceFileThumb fileId={id} mime={mime} name={name} />
              </span>
              <strong>
                {isSelected && <UiIcon name="check" className="qv-text-icon" />}
                {name}
              </strong>
              {isSelected ? (
                <HintText>
                  {isAutomatic ? 'Character image · used automatically' : 'Selected for this shot'}
                </HintText>
              ) : (
                <Button
                  size="small"
                  icon="add"
                  aria-label={`Use ${name} in this shot`}
                  title={reason}
                  disabled={lockReason !== null || (full && !isStart)}
                  onClick={() => onChoose({ id, name, mime })}
                >
                  {isStart ? 'Replace starting frame' : 'Use in this shot'}
                </Button>
              )}
            </li>
          )
        })}
      </PlainList>
    </div>
  )
}

function SelectedShotReferences({ lockReason }: { lockReason: string | null }) {
  const studio = useVideoStudio()
  const ids = useShotEdit(getShotReferenceFileIds)
  const { first, role, videos } = useShotEdit((edit) => ({
    first: edit.reference_file_id,
    role: edit.reference_mode,
    videos: edit.reference_video_file_ids,
  }))
  const fileNames = useStore(fileDetails, (facts) => ids.map((id) => facts[id]?.name))
  const updateShotEdit = (update: Partial<ShotEdit>) => changeEditedShot(studio, update)
  return (
    <div className="qv-shot-step">
      <strong>Selected images and videos</strong>
      {ids.length === 0 && <HintText>No extra reference selected.</HintText>}
      <PlainList className="qv-shot-files">
        {ids.map((id, index) => {
          const name = fileNames[index] ?? 'Generated still preview'
          return (
            <li key={id}>
              <span className="qv-shot-file">
                <ReferenceFileThumb
                  fileId={id}
                  mime={videos.includes(id) ? 'video/mp4' : 'image/jpeg'}
                  name={name}
                />
              </span>
              <strong>{name}</strong>
              {id === first && (
                <SelectField
                  label="Use this image"
                  value={role}
                  options={ROLES}
                  disabled={lockReason !== null}
                  onChange={(next) => updateShotEdit(buildReferenceRoleChange(next))}
                />
              )}
              <Button
                size="small"
                tone="quiet"
                aria-label={`Remove ${name}`}
                disabled={lockReason !== null}
                onClick={() => {
                  const { shotEdit } = studio.getState()
                  if (shotEdit) updateShotEdit(buildRemoveReferenceChange(shotEdit.current, id))
                }}
              >
                Remove
              </Button>
            </li>
          )
        })}
      </PlainList>
    </div>
  )
}

const ROLES: readonly { value: ShotEdit['reference_mode']; label: string }[] = [
  { value: 'subject', label: 'Additional subject reference' },
  { value: 'first_frame', label: 'Exact starting frame (no other references)' },
]

const MAX_NOTES_LENGTH = 500

function ReferenceNotesField({ lockReason }: { lockReason: string | null }) {
  const studio = useVideoStudio()
  return (
    <TextAreaField
      label="How should Quorvin use these references?"
      rows={2}
      maxLength={MAX_NOTES_LENGTH}
      placeholder="Keep Quorvin's original face and body. Match the saved office clip's lighting and camera angle."
      value={useShotEdit((edit) => edit.reference_notes)}
      disabled={lockReason !== null}
      onChange={(reference_notes) => changeEditedShot(studio, { reference_notes })}
    />
  )
}
