import { useStore } from '../../../kit/data/index.ts'
import { Button, HintText, PlainList, SelectField } from '../../../kit/ui/index.ts'
import { ReferenceFileThumb } from '../../media/ReferenceFileThumb.tsx'
import { fileDetails } from '../../references/fileDetails.ts'
import type { ShotEdit } from '../edits.ts'
import { useVideoStudio } from '../useVideo.ts'
import { changeEditedShot } from './changeEdits.ts'
import {
  getShotReferenceFileIds,
  buildRemoveReferenceChange,
  buildReferenceRoleChange,
} from './shotRules.ts'
import { useShotEdit } from './useEdits.ts'

/** The pictures and videos that the user has selected to guide the new footage of a shot. */
export function SelectedShotReferences({ lockReason }: { lockReason: string | null }) {
  const studio = useVideoStudio()
  const fileIds = useShotEdit(getShotReferenceFileIds)
  const { mainReferenceId, mainReferenceRole, videoIds } = useShotEdit((edit) => ({
    mainReferenceId: edit.reference_file_id,
    mainReferenceRole: edit.reference_mode,
    videoIds: edit.reference_video_file_ids,
  }))
  const fileNames = useStore(fileDetails, (facts) => fileIds.map((id) => facts[id]?.name))
  const updateShotEdit = (update: Partial<ShotEdit>) => changeEditedShot(studio, update)
  return (
    <div className="qv-shot-step">
      <strong>Selected images and videos</strong>
      {fileIds.length === 0 && <HintText>No extra reference selected.</HintText>}
      <PlainList className="qv-shot-files">
        {fileIds.map((id, index) => {
          const name = fileNames[index] ?? 'Generated still preview'
          return (
            <li key={id}>
              <span className="qv-shot-file">
                <ReferenceFileThumb
                  fileId={id}
                  mime={videoIds.includes(id) ? 'video/mp4' : 'image/jpeg'}
                  name={name}
                />
              </span>
              <strong>{name}</strong>
              {id === mainReferenceId && (
                <SelectField
                  label="Use this image"
                  value={mainReferenceRole}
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
