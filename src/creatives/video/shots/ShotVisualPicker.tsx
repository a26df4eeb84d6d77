/*
 * Lets the user choose the picture or video for a shot in a timeline edit, either from the library
 * or by uploading it. Both ways end in `selectShotVisual`, which checks the file against the
 * chosen kind of visual and then stores it in the edit. The preview, the heading and the button
 * for removing the file are all driven by that stored `visualFile`, not by local state.
 */
import { useState } from 'react'
import { FileLibraryPicker } from '../../../files/index.ts'
import type { Action } from '../../../kit/data/index.ts'
import { Button, SelectFilesButton, HintText, ActionError, Toolbar } from '../../../kit/ui/index.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { formatSecondsWithoutUnit } from '../plannedShots.ts'
import { useVideoStudio } from '../useVideo.ts'
import { changeTimelineEdit } from './changeEdits.ts'
import { getShotVisualError } from './timelineRules.ts'
import { uploadFileForMovie } from './uploadFileForMovie.ts'
import { useTimelineEdit, useStateUntilEditChanges } from './useEdits.ts'

interface ShotVisualPickerProps {
  /**
   * Sets the file types offered for upload, the kind that the upload accepts, the first filter of
   * the library and the kind of player. It has to match the edit's `visualChoice`, which the
   * validation uses.
   */
  requiredFileType: 'image' | 'video'
  isLocked: boolean
  uploadAction: Action
}

/**
 * Filters the file dialog of the browser. The `accept` attribute is merely a hint there, so
 * `uploadShotVisual` also passes the required kind to the upload.
 */
const ACCEPTED = {
  image: 'image/png,image/jpeg,image/webp',
  video: 'video/mp4,video/quicktime,video/webm',
}

/** Lets the user select or upload the picture or video for a shot. */
export function ShotVisualPicker({
  requiredFileType,
  isLocked,
  uploadAction,
}: ShotVisualPickerProps) {
  const studio = useVideoStudio()
  const [isPicking, setPicking] = useState(false)
  const [errorMessage, setErrorMessage] = useStateUntilEditChanges<string>()
  // If `seconds` is 0, the hint for videos falls back to 4.
  const { isNewShot, seconds, visualChoice, visualFile } = useTimelineEdit((edit) => ({
    isNewShot: edit.action === 'insert',
    seconds: edit.seconds,
    visualChoice: edit.visualChoice,
    visualFile: edit.visualFile,
  }))
  // Shared by the library and uploads. A rejected file leaves the edit as it was and the dialog
  // open, so the user can read the error there and pick another file.
  const selectShotVisual = (file: { id: number; name: string; mime: string }) => {
    const error = getShotVisualError(file, visualChoice)
    // Set before the early return so that a valid file, for which the error is null, also clears
    // the message of an earlier attempt.
    setErrorMessage(error)
    if (error) return
    const { id, name, mime } = file
    changeTimelineEdit(studio, { visualFile: { id, name: name || 'Selected visual', mime } })
    setPicking(false)
  }
  const uploadShotVisual = (file: File) => {
    setErrorMessage(null)
    // Remembers which edit the upload belongs to. `original` stays the same while the user changes
    // other fields, so those changes don't discard the file. Comparing `current` instead would
    // drop the upload after any change, such as a new length.
    const editAtStart = studio.getState().timelineEdit?.original
    const isSameEdit = () => studio.getState().timelineEdit?.original === editAtStart
    // Runs in the action shared with the parent, so its busy state and error are visible outside
    // this picker as well.
    void uploadAction.run('upload', file.name, async () => {
      const stored = await uploadFileForMovie(studio, file, { kinds: [requiredFileType] })
      // Ignore the file if this edit was closed during the upload.
      if (isSameEdit()) selectShotVisual(stored)
    })
  }
  return (
    <div className="qv-shot-visual qv-shape-container">
      <strong>
        {visualFile?.name ?? (requiredFileType === 'video' ? 'Select a video' : 'Select an image')}
      </strong>
      {visualFile && (
        <StudioMediaPlayer
          fileId={visualFile.id}
          kind={requiredFileType}
          label="Selected replacement visual"
        />
      )}
      <Toolbar>
        <Button size="small" icon="folder" disabled={isLocked} onClick={() => setPicking(true)}>
          Choose from My Files
        </Button>
        <SelectFilesButton
          size="small"
          accept={ACCEPTED[requiredFileType]}
          busy={uploadAction.busy}
          disabled={isLocked}
          onFiles={([file]) => file && uploadShotVisual(file)}
        >
          {requiredFileType === 'video' ? 'Upload video' : 'Upload image'}
        </SelectFilesButton>
        {visualFile && (
          <Button
            size="small"
            tone="quiet"
            disabled={isLocked}
            onClick={() => changeTimelineEdit(studio, { visualFile: null })}
          >
            Remove selection
          </Button>
        )}
      </Toolbar>
      {/* While the file dialog is open, it shows `errorMessage`. */}
      <ActionError>{uploadAction.error ?? (isPicking ? null : errorMessage)}</ActionError>
      {visualChoice === 'animate' && (
        <HintText>
          This image becomes the starting frame. Describe how it should move below.
        </HintText>
      )}
      {visualChoice === 'video' && (
        <HintText>
          The movie uses the first {formatSecondsWithoutUnit(seconds || 4)} seconds of this video.
          Its existing soundtrack follows this version’s audio settings.
        </HintText>
      )}
      <FileLibraryPicker
        isOpen={isPicking}
        title={getFilePickerTitle(requiredFileType, isNewShot)}
        initialType={requiredFileType}
        selectionError={errorMessage}
        onSelect={({ id, name, title, mime }) =>
          selectShotVisual({ id, name: title || name, mime })
        }
        onClose={() => {
          // Clears the message on closing, because it would otherwise show up below the toolbar
          // once the dialog is gone.
          setErrorMessage(null)
          setPicking(false)
        }}
      />
    </div>
  )
}

/**
 * `isNewShot` matters for images alone: a new shot gives "Choose an image for the new shot", an
 * existing one "Choose an image". For videos the title is the same in both cases.
 */
function getFilePickerTitle(fileType: 'image' | 'video', isNewShot: boolean): string {
  if (fileType === 'video') return 'Choose a video to insert'
  return isNewShot ? 'Choose an image for the new shot' : 'Choose an image'
}
