/*
 * Collects the pictures and frames that guide new footage of a shot, along with notes on how to
 * use them. Uploads, files from the library and media from the Brief all go through
 * `useAddShotReference`, while saved frames have their own picker. The counts, labels and block
 * reasons are derived from the shared shot edit, so they follow each change to it. Whether a
 * starting frame is set also decides how the character image is described.
 */
import { useState } from 'react'
import { FileLibraryPicker } from '../../../files/index.ts'
import type { Action } from '../../../kit/data/index.ts'
import {
  Button,
  SelectFilesButton,
  HintText,
  ActionError,
  Section,
  ServiceDownload,
  TextAreaField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { MAX_FRAME_POSITION_S } from '../../media/VideoPosterFrame.tsx'
import { fileDetailsStore } from '../../references/fileDetails.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useVideoBriefFiles, useVideoStudio } from '../useVideo.ts'
import { changeEditedShot } from './changeEdits.ts'
import { SavedFramePicker } from './SavedFramePicker.tsx'
import type { ShotStepProps } from './ShotEditor.tsx'
import {
  getCharacterImageId,
  getAddReferenceBlockReason,
  hasStartingFrame,
  countShotReferences,
} from './shotReferences.ts'
import { useAddShotReference } from './useAddShotReference.ts'
import { useShotEdit } from './useEdits.ts'
import { SelectedShotReferences } from './SelectedShotReferences.tsx'
import { BriefMediaPicker } from './BriefMediaPicker.tsx'

interface ReferencesStepProps extends ShotStepProps {
  render: VideoRender
  /**
   * Owned by `ShotEditor`, which passes the busy state of this action to the lock reason and
   * disables "Close editor" during an upload. A separate runner created here would bypass both.
   */
  uploadAction: Action
}

/** Lets the user choose pictures and frames that guide the new footage of a shot. */
export function ShotReferencesStep({
  shotDetails,
  lockReason,
  render,
  uploadAction,
}: ReferencesStepProps) {
  const [isPickingFile, setPickingFile] = useState(false)
  // `onAdded` is what closes the library dialog after a choice. The error of this hook has two
  // places: inside the dialog while it is open, and below the toolbar otherwise.
  const { addShotReference, uploadShotReference, referenceError, clearReferenceError } =
    useAddShotReference({ uploadAction, onAdded: () => setPickingFile(false) })
  const count = useShotEdit(countShotReferences)
  const isStartingFrameSet = useShotEdit(hasStartingFrame)
  // Covers the lock and the state of the edit in one value: null means that another reference can
  // be added, and a string is the reason shown to the user.
  const addReferenceBlockReason = useShotEdit((edit) =>
    getAddReferenceBlockReason(edit, lockReason),
  )
  // Applies to uploading and to My Files. The pickers for Brief media and saved frames get just
  // the lock here, not this reason.
  const canAdd = addReferenceBlockReason === null
  // A block reason takes precedence over the advice on replacing the starting frame, because that
  // advice is of no use while the buttons are disabled.
  const hint = addReferenceBlockReason ?? (isStartingFrameSet ? REPLACE_STARTING_FRAME_HINT : null)

  return (
    <Section title="3 · Visual references" hint={`${count} extra selected`}>
      <Toolbar>
        <SelectFilesButton
          size="small"
          accept="image/png,image/jpeg,image/webp,video/mp4,video/quicktime,video/webm"
          busy={uploadAction.busy}
          disabled={!canAdd}
          onFiles={([file]) => file && uploadShotReference(file)}
        >
          {isStartingFrameSet
            ? 'Upload replacement starting frame'
            : 'Upload a corrected frame or reference'}
        </SelectFilesButton>
        <Button size="small" icon="folder" disabled={!canAdd} onClick={() => setPickingFile(true)}>
          Choose from My Files
        </Button>
        {render.file_id && (
          <CurrentFrameDownload movieFileId={render.file_id} shotStart={shotDetails.start} />
        )}
      </Toolbar>
      {/* While the file dialog is open, it shows `referenceError`. */}
      <ActionError>{uploadAction.error ?? (isPickingFile ? null : referenceError)}</ActionError>
      {hint && <HintText role="status">{hint}</HintText>}
      <BriefMediaPicker render={render} lockReason={lockReason} onChoose={addShotReference} />
      <div className="qv-shot-step">
        <strong>Additional visual references · {count} selected</strong>
        <HintText>
          The character image is applied automatically when selected in the Brief. Add up to two
          more images or saved clip frames. A video reference supplies a still frame, not its motion
          or sound.
        </HintText>
        <CharacterImageNotice render={render} isReplaced={isStartingFrameSet} />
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
        isOpen={isPickingFile}
        title="Choose a frame or reference"
        selectionError={referenceError}
        onSelect={({ id, name, title, mime, size }) => {
          // The title is preferred over the file name, and empty strings are skipped too. A file
          // with id 12 and neither of them is called "Reference 12".
          const file = { id, name: title || name || `Reference ${id}`, mime }
          // Registers the details in the shared store before the reference is added, so they are
          // already there when the edit starts to refer to this id.
          fileDetailsStore.add({ ...file, size, available: true })
          // The dialog isn't closed here. That is left to `onAdded`, so a file that isn't added
          // leaves the dialog open with `referenceError` in it.
          addShotReference(file)
        }}
        onClose={() => {
          // Without this, the error would move from the dialog to the area below the toolbar as
          // soon as the dialog closes.
          clearReferenceError()
          setPickingFile(false)
        }}
      />
    </Section>
  )
}

const REPLACE_STARTING_FRAME_HINT =
  'Choose or upload another image to replace the starting frame. Only one starting frame is used.'

/**
 * Position of the downloaded frame, in seconds from the start of the shot. The start itself, rounded
 * to tenths for the URL, could be a frame of the previous shot.
 */
const FRAME_OFFSET_S = 0.5

function CurrentFrameDownload(props: { movieFileId: number; shotStart: number }) {
  const { movieFileId, shotStart } = props
  // A shot that starts at 4 seconds gives "4.5", and one that starts at 7.96 gives "8.5", because
  // 8.46 is rounded to tenths. Late shots are capped at `MAX_FRAME_POSITION_S` before rounding.
  const time = Math.min(MAX_FRAME_POSITION_S, shotStart + FRAME_OFFSET_S).toFixed(1)
  return (
    <ServiceDownload
      size="small"
      href={`${path`/api/creatives/videos/assets/${movieFileId}/frame`}?at=${time}`}
    >
      Download current frame
    </ServiceDownload>
  )
}

function CharacterImageNotice({
  render,
  isReplaced,
}: {
  render: VideoRender
  isReplaced: boolean
}) {
  const imageId = getCharacterImageId(render)
  // This hook has to run before the early return below, because React needs the same hooks in each
  // render. If the movie has a character image that isn't among the files of the Brief, or its
  // name is empty, the generic name is shown.
  const name = useVideoBriefFiles().find(({ id }) => id === imageId)?.name || 'Character image'
  if (imageId === null) return null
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

const MAX_NOTES_LENGTH = 500

/**
 * Writes each change straight to the shot edit, so there is no local draft to save. Unlike
 * accepting a prompt or a still, it doesn't pass `keepsPreview`. Like other changes to the edit,
 * it also clears state from `useStateUntilEditChanges`, such as an open prompt proposal.
 */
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
