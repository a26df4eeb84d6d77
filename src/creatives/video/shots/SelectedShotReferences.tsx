/*
 * Lists the pictures and videos chosen in the shot edit, with a remove button for each and a
 * choice of use for the leading picture. The edit holds them in separate fields, which
 * getShotReferenceFileIds turns into one list of ids, while the names come from the shared
 * fileDetailsStore. Changes are not put together here: helpers work out which fields to change,
 * and changeEditedShot stores the result.
 */
import { useStore } from '../../../kit/data/index.ts'
import { Button, HintText, PlainList, SelectField } from '../../../kit/ui/index.ts'
import { ReferenceFileThumb } from '../../media/ReferenceFileThumb.tsx'
import { fileDetailsStore } from '../../references/fileDetails.ts'
import type { ShotEdit } from '../edits.ts'
import { useVideoStudio } from '../useVideo.ts'
import { changeEditedShot } from './changeEdits.ts'
import {
  getShotReferenceFileIds,
  getChangesToRemoveReference,
  getChangesToSetReferenceMode,
} from './shotReferences.ts'
import { useShotEdit } from './useEdits.ts'

/** The pictures and videos that the user has selected to guide the new footage of a shot. */
export function SelectedShotReferences({ lockReason }: { lockReason: string | null }) {
  const studio = useVideoStudio()
  // The same object is used to list the ids and to work out a removal, so a field that either
  // helper comes to need must be added here too.
  const references = useShotEdit((edit) => ({
    reference_file_id: edit.reference_file_id,
    reference_mode: edit.reference_mode,
    reference_image_file_ids: edit.reference_image_file_ids,
    reference_video_file_ids: edit.reference_video_file_ids,
  }))
  const fileIds = getShotReferenceFileIds(references)
  // Follows the order of fileIds, so the index of an id also finds its name. A file without stored
  // details gives undefined, which leads to the fallback name below.
  const fileNames = useStore(fileDetailsStore, (details) => fileIds.map((id) => details[id]?.name))
  return (
    <div className="qv-shot-step">
      <strong>Selected images and videos</strong>
      {fileIds.length === 0 && <HintText>No extra reference selected.</HintText>}
      <PlainList className="qv-shot-files">
        {fileIds.map((id, index) => {
          // Only files that were uploaded or chosen have stored details. Generated stills don't.
          const name = fileNames[index] ?? 'Generated still preview'
          // The thumbnail only needs to know whether the file is a picture or a video.
          const mime = references.reference_video_file_ids.includes(id) ? 'video/mp4' : 'image/jpeg'
          return (
            <li key={id}>
              <span className="qv-shot-file">
                <ReferenceFileThumb fileId={id} mime={mime} name={name} />
              </span>
              <strong>{name}</strong>
              {/* Only the first selected picture can become the starting frame. */}
              {id === references.reference_file_id && (
                <SelectField
                  label="Use this image"
                  value={references.reference_mode}
                  options={REFERENCE_MODES}
                  disabled={lockReason !== null}
                  onChange={(mode) => changeEditedShot(studio, getChangesToSetReferenceMode(mode))}
                />
              )}
              <Button
                size="small"
                tone="quiet"
                aria-label={`Remove ${name}`}
                disabled={lockReason !== null}
                onClick={() =>
                  changeEditedShot(studio, getChangesToRemoveReference(references, id))
                }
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

/**
 * The type rejects a value that reference_mode does not allow, but it does not notice a missing
 * one. A mode added to ShotEdit therefore needs its own entry here before users can select it.
 */
const REFERENCE_MODES: readonly { value: ShotEdit['reference_mode']; label: string }[] = [
  { value: 'subject', label: 'Additional subject reference' },
  { value: 'first_frame', label: 'Exact starting frame (no other references)' },
]
