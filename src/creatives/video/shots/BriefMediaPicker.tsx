/*
 * Renders one entry per brief file that passes `isImageOrVideo`, each with either a note that the
 * shot uses it or a button to add it. The open shot edit determines which files count as selected,
 * whether a starting frame is set and whether adding is blocked, while `render` determines the
 * character image. A click only hands the file to `onChoose`; the entry changes once the shot edit
 * contains the file's ID.
 */
import { UiIcon } from '../../../kit/icons/index.ts'
import { Button, HintText, PlainList } from '../../../kit/ui/index.ts'
import { ReferenceFileThumb } from '../../media/ReferenceFileThumb.tsx'
import type { VideoRender } from '../renderRecords.ts'
import { useVideoBriefFiles } from '../useVideo.ts'
import {
  isImageOrVideo,
  hasStartingFrame,
  getAddReferenceBlockReason,
  getShotReferenceFileIds,
  getCharacterImageId,
} from './shotReferences.ts'
import { useShotEdit } from './useEdits.ts'

interface ChosenFile {
  id: number
  name: string
  mime: string
}

interface BriefMediaPickerProps {
  render: VideoRender
  /** Why the shot can't be edited at the moment, or null if it can. */
  lockReason: string | null
  onChoose: (file: ChosenFile) => void
}

/** Lets the user choose references from the media that is already attached to the video brief. */
export function BriefMediaPicker({ render, lockReason, onChoose }: BriefMediaPickerProps) {
  const files = useVideoBriefFiles().filter(isImageOrVideo)
  // These IDs come from the shot edit, so the list follows changes made elsewhere in the editor
  // without local state.
  const selectedIds = useShotEdit(getShotReferenceFileIds)
  // Null leaves the buttons enabled. A reason disables them and also becomes their tooltip.
  const addBlockReason = useShotEdit((edit) => getAddReferenceBlockReason(edit, lockReason))
  const isStartingFrameSet = useShotEdit(hasStartingFrame)
  // A starting frame excludes all other references, including the character's image.
  const automaticFileId = isStartingFrameSet ? null : getCharacterImageId(render)
  // This return has to stay below the hooks, because React needs the same hooks to run in each
  // render.
  if (files.length === 0) return null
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
          // With a starting frame, `automaticFileId` is null and matches no file. If the character
          // image is file 7, it then gets a button like the others, unless 7 is among
          // `selectedIds`.
          const isAutomatic = id === automaticFileId
          const isUsed = isAutomatic || selectedIds.includes(id)
          return (
            <li key={id}>
              <span className="qv-shot-file">
                <ReferenceFileThumb fileId={id} mime={mime} name={name} />
              </span>
              <strong>
                {isUsed && <UiIcon name="check" className="qv-text-icon" />}
                {name}
              </strong>
              {isUsed ? (
                <HintText>
                  {isAutomatic ? 'Character image · used automatically' : 'Selected for this shot'}
                </HintText>
              ) : (
                <Button
                  size="small"
                  icon="add"
                  aria-label={`Use ${name} in this shot`}
                  title={
                    addBlockReason ??
                    (isStartingFrameSet ? 'Replace the starting frame' : undefined)
                  }
                  disabled={addBlockReason !== null}
                  onClick={() => onChoose({ id, name, mime })}
                >
                  {isStartingFrameSet ? 'Replace starting frame' : 'Use in this shot'}
                </Button>
              )}
            </li>
          )
        })}
      </PlainList>
    </div>
  )
}
