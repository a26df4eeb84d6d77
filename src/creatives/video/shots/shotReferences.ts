import type { ShotEdit } from '../edits.ts'
import { getRenderPlan } from '../renders.ts'
import type { VideoRender } from '../renderRecords.ts'
import { roundToHundredths } from './clipTimes.ts'

// New footage of a shot can be guided by either
// - one picture with which the shot starts exactly, the starting frame, or
// - up to two references: pictures, videos, and frames of saved clips.
// The first picture is in `reference_file_id`, and `reference_mode` says which of the two it is. All
// other references are in the lists of `ShotEdit`.

/**
 * How many references the user can select for a shot. The picture of the video's character doesn't
 * count, because the service adds it automatically.
 */
const MAX_REFERENCES = 2

export const TOO_MANY_REFERENCES =
  'This shot has its two extra visual references. Remove one to choose another; the character image is applied separately.'

export const hasStartingFrame = (edit: ShotEdit): boolean =>
  edit.reference_file_id !== null && edit.reference_mode === 'first_frame'

export const countShotReferences = (edit: ShotEdit): number =>
  Number(edit.reference_file_id !== null) +
  edit.reference_image_file_ids.length +
  edit.reference_video_file_ids.length +
  edit.reference_clip_shots.length +
  edit.reference_clip_frames.length

export const hasMaxShotReferences = (edit: ShotEdit): boolean =>
  countShotReferences(edit) >= MAX_REFERENCES

type ReferenceFileIds = Pick<
  ShotEdit,
  'reference_file_id' | 'reference_image_file_ids' | 'reference_video_file_ids'
>

/** Returns the IDs of the selected pictures and videos, including the starting frame. */
export const getShotReferenceFileIds = (edit: ReferenceFileIds): number[] => [
  ...new Set([
    ...(edit.reference_file_id === null ? [] : [edit.reference_file_id]),
    ...edit.reference_image_file_ids,
    ...edit.reference_video_file_ids,
  ]),
]

/**
 * Returns the file ID of the picture that shows the video's character. The service uses it
 * automatically, so the user doesn't have to select it.
 */
export const getCharacterImageId = (render: VideoRender): number | null => {
  const plan = getRenderPlan(render)
  return plan?.settings.source_role === 'subject' ? plan.source_file_id : null
}

/**
 * Returns why the user can't add a reference now, or null if that's possible. `lockReason` is why
 * the whole editor is disabled. A starting frame can always be replaced.
 */
export const getAddReferenceBlockReason = (
  edit: ShotEdit,
  lockReason: string | null,
): string | null =>
  lockReason ?? (hasMaxShotReferences(edit) && !hasStartingFrame(edit) ? TOO_MANY_REFERENCES : null)

interface ReferenceFile {
  id: number
  mime: string
}

const isImage = ({ mime }: ReferenceFile) => mime.startsWith('image/')

export const isImageOrVideo = ({ mime }: Pick<ReferenceFile, 'mime'>): boolean =>
  /^(image|video)\//.test(mime)

/** Returns why a file can't be used as a reference for the shot, or null if it can. */
export function getShotReferenceError(edit: ShotEdit, file: ReferenceFile): string | null {
  if (!isImageOrVideo(file)) return 'Choose an image or short video reference.'
  if (!Number.isInteger(file.id) || file.id < 1) return 'This reference could not be verified.'
  if (getShotReferenceFileIds(edit).includes(file.id)) return null
  if (hasStartingFrame(edit))
    return isImage(file)
      ? null
      : 'Choose an image to replace the exact starting frame. Change its role to use a video reference.'
  return hasMaxShotReferences(edit) ? TOO_MANY_REFERENCES : null
}

const NO_OTHER_REFERENCES = {
  reference_image_file_ids: [],
  reference_video_file_ids: [],
  reference_clip_shots: [],
  reference_clip_frames: [],
} satisfies Partial<ShotEdit>

/**
 * Returns the changes to an edit that add a file as a reference, or replace the starting frame with
 * it. They are empty if the file is already selected.
 */
export function getChangesToAddOrReplaceReference(
  edit: ShotEdit,
  file: ReferenceFile,
): Partial<ShotEdit> {
  if (getShotReferenceFileIds(edit).includes(file.id)) return {}
  if (hasStartingFrame(edit)) return { ...NO_OTHER_REFERENCES, reference_file_id: file.id }
  if (!isImage(file))
    return { reference_video_file_ids: [...edit.reference_video_file_ids, file.id] }
  // The first picture has its own field.
  return edit.reference_file_id === null
    ? { reference_file_id: file.id, reference_mode: 'subject' }
    : { reference_image_file_ids: [...edit.reference_image_file_ids, file.id] }
}

/**
 * Adds a frame of a saved clip to the references of a shot. The user can select another frame of the
 * clip afterwards.
 */
export function addClipFrame(
  frames: ShotEdit['reference_clip_frames'],
  shot: number,
  clipSeconds: number,
): ShotEdit['reference_clip_frames'] {
  // One second into the clip, or shortly before its end if it is shorter.
  const frameTime = Math.max(0, Math.min(1, clipSeconds - 0.1))
  return [...frames, { shot, at: roundToHundredths(frameTime) }]
}

export const getChangesToRemoveReference = (
  fileIds: ReferenceFileIds,
  id: number,
): ReferenceFileIds => ({
  reference_file_id: fileIds.reference_file_id === id ? null : fileIds.reference_file_id,
  reference_image_file_ids: fileIds.reference_image_file_ids.filter((each) => each !== id),
  reference_video_file_ids: fileIds.reference_video_file_ids.filter((each) => each !== id),
})

/** Returns the changes that make the first picture the starting frame or a normal reference. */
export const getChangesToSetReferenceMode = (mode: ShotEdit['reference_mode']): Partial<ShotEdit> =>
  mode === 'first_frame'
    ? { ...NO_OTHER_REFERENCES, reference_mode: mode }
    : { reference_mode: mode }

/**
 * Returns why the still preview of a shot can't be used as its starting frame or as a reference, or
 * null if it can.
 */
export function getStillReferenceError(
  edit: ShotEdit,
  fileId: number,
  mode: ShotEdit['reference_mode'],
): string | null {
  if (mode === 'first_frame') return null
  if (hasStartingFrame(edit) && edit.reference_file_id !== fileId)
    return 'An exact starting frame cannot be combined with a visual reference. Change or remove the starting frame first.'
  return !getShotReferenceFileIds(edit).includes(fileId) && hasMaxShotReferences(edit)
    ? TOO_MANY_REFERENCES
    : null
}

/** Returns the changes that use the still preview as the starting frame or as a reference. */
export function getChangesToUseStill(
  edit: ShotEdit,
  fileId: number,
  mode: ShotEdit['reference_mode'],
): Partial<ShotEdit> {
  if (mode === 'first_frame')
    return { ...getChangesToSetReferenceMode(mode), reference_file_id: fileId }
  if (edit.reference_file_id === fileId) return getChangesToSetReferenceMode(mode)
  // It only matters that the still is an image, and not which type it has.
  return getChangesToAddOrReplaceReference(edit, { id: fileId, mime: 'image/jpeg' })
}

/**
 * The changes when the user decides to keep the shot's footage. They remove all settings that only
 * affect new footage.
 */
export const KEEP_FOOTAGE_CHANGES: Partial<ShotEdit> = {
  ...NO_OTHER_REFERENCES,
  mode: 'keep_footage',
  direction: '',
  reference_file_id: null,
  focus_start: null,
  focus_end: null,
  reference_notes: '',
}
