import { shortenText } from '../../../lib/text.ts'
import type { ShotEdit } from '../edits.ts'
import { getMaxVideoSeconds, type VideoOptions } from '../options.ts'
import { getShotClip, getRenderPlan, formatSecondsWithoutUnit } from '../renders.ts'
import type { PlanShot, VideoRender } from '../renderRecords.ts'

/**
 * Information about the edited shot and its movie, such as lengths and limits. It doesn't depend on
 * which shot is selected in the timeline.
 */
export type ShotDetails = ReturnType<typeof getShotDetails>

/** Length in seconds to assume for a shot, clip or movie whose length is unknown. */
const DEFAULT_SECONDS = 4

export function getShotDetails(render: VideoRender, index: number, options: VideoOptions | null) {
  const plan = getRenderPlan(render)
  const shot = plan?.shots.find((each) => each.index === index)
  const clip = getShotClip(render, index)
  const seconds = shot?.seconds || DEFAULT_SECONDS
  /** Whether an approved recording determines the timing and the voice of the movie. */
  const isAudioDriven = plan?.audio_reference ?? false
  return {
    index,
    start: shot?.start ?? 0,
    seconds,
    isAudioDriven,
    canChangeLength: Boolean(options?.shot_duration_edit_version) && !isAudioDriven,
    clipId: clip?.file_id ?? null,
    /** Length of the shot's saved clip, in seconds. */
    clipSeconds: clip?.seconds || seconds,
    /**
     * Length of the shot's footage before it was trimmed, in seconds. A longer shot requires new
     * footage.
     */
    footageSeconds: clip?.native_seconds || shot?.native_seconds || seconds,
    movieSeconds: plan?.seconds || DEFAULT_SECONDS,
    maxMovieSeconds: getMaxVideoSeconds(options),
  }
}

export const MAX_SHOT_S = 8
export const MIN_MOVIE_S = 4

export const isValidShotLength = (seconds: number): boolean =>
  Number.isInteger(seconds) && seconds >= 1 && seconds <= MAX_SHOT_S

export const getMovieSecondsAfterShotEdit = (
  { seconds }: Pick<ShotEdit, 'seconds'>,
  details: Pick<ShotDetails, 'movieSeconds' | 'seconds'>,
): number => details.movieSeconds + seconds - details.seconds

/**
 * Returns why a shot can't have the length that the user has entered, or null if it can. Set
 * `isRegenerated` if new footage is generated even in the mode `keep_footage`.
 */
export function getShotLengthError(
  edit: Pick<ShotEdit, 'mode' | 'seconds'>,
  details: ShotDetails,
  { isRegenerated = false } = {},
): string | null {
  if (!details.canChangeLength) return null
  if (!isValidShotLength(edit.seconds)) return 'Choose 1–8 whole seconds for this shot.'
  const movie = getMovieSecondsAfterShotEdit(edit, details)
  if (movie < MIN_MOVIE_S || movie > details.maxMovieSeconds)
    return `The edited movie must be 4–${details.maxMovieSeconds} seconds. Adjust this shot length.`
  if (!isRegenerated && edit.mode === 'keep_footage' && edit.seconds > details.footageSeconds)
    return `This saved source has up to ${formatSecondsWithoutUnit(details.footageSeconds)} seconds. Choose Make new footage to generate a longer shot.`
  return null
}

const NO_OTHER_REFERENCES = {
  reference_image_file_ids: [],
  reference_video_file_ids: [],
  reference_clip_shots: [],
  reference_clip_frames: [],
} satisfies Partial<ShotEdit>

/**
 * Applied to the edit of a shot when the user decides to keep its footage. Removes all settings
 * that only affect new footage.
 */
export const KEEP_FOOTAGE: Partial<ShotEdit> = {
  ...NO_OTHER_REFERENCES,
  mode: 'keep_footage',
  direction: '',
  reference_file_id: null,
  focus_start: null,
  focus_end: null,
  reference_notes: '',
}

/**
 * How many pictures and videos can be selected as references for a shot. The picture of the video's
 * character doesn't count, because the service adds it automatically.
 */
const MAX_REFERENCES = 2

export const TOO_MANY_REFERENCES =
  'This shot has its two extra visual references. Remove one to choose another; the character image is applied separately.'

export const countShotReferences = (edit: ShotEdit): number =>
  Number(edit.reference_file_id !== null) +
  edit.reference_image_file_ids.length +
  edit.reference_video_file_ids.length +
  edit.reference_clip_shots.length +
  edit.reference_clip_frames.length

export const hasMaxShotReferences = (edit: ShotEdit): boolean =>
  countShotReferences(edit) >= MAX_REFERENCES

/**
 * Returns whether the edited shot has to start with exactly the selected picture. No other
 * references can be used in that case.
 */
export const hasStartingFrame = (edit: ShotEdit): boolean =>
  edit.reference_file_id !== null && edit.reference_mode === 'first_frame'

/**
 * Returns why the user can't add a reference now, or null if that's possible. `lockReason` is why
 * the whole editor is disabled. A starting frame can always be replaced.
 */
export const getAddReferenceBlockReason = (
  edit: ShotEdit,
  lockReason: string | null,
): string | null =>
  lockReason ?? (hasMaxShotReferences(edit) && !hasStartingFrame(edit) ? TOO_MANY_REFERENCES : null)

/**
 * Returns the file ID of the picture that shows the video's character. The service uses it
 * automatically, so the user doesn't have to select it.
 */
export const getCharacterImageId = (render: VideoRender): number | null => {
  const plan = getRenderPlan(render)
  return plan?.settings.source_role === 'subject' ? plan.source_file_id : null
}

/** Returns the IDs of the pictures and videos that are selected as references for the shot. */
export const getShotReferenceFileIds = (edit: ShotEdit): number[] => [
  ...new Set([
    ...(edit.reference_file_id === null ? [] : [edit.reference_file_id]),
    ...edit.reference_image_file_ids,
    ...edit.reference_video_file_ids,
  ]),
]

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

/**
 * Returns the changes to an edit that add a file as a reference, or replace the starting frame with
 * it. They are empty if the file is already selected.
 */
export function getChangesToAddReference(edit: ShotEdit, file: ReferenceFile): Partial<ShotEdit> {
  if (getShotReferenceFileIds(edit).includes(file.id)) return {}
  if (hasStartingFrame(edit)) return { ...NO_OTHER_REFERENCES, reference_file_id: file.id }
  if (!isImage(file))
    return { reference_video_file_ids: [...edit.reference_video_file_ids, file.id] }
  return edit.reference_file_id === null
    ? { reference_file_id: file.id, reference_mode: 'subject' }
    : { reference_image_file_ids: [...edit.reference_image_file_ids, file.id] }
}

export const buildRemoveReferenceChange = (edit: ShotEdit, id: number): Partial<ShotEdit> => ({
  reference_file_id: edit.reference_file_id === id ? null : edit.reference_file_id,
  reference_image_file_ids: edit.reference_image_file_ids.filter((each) => each !== id),
  reference_video_file_ids: edit.reference_video_file_ids.filter((each) => each !== id),
})

/**
 * Returns the changes to an edit that make the first selected picture either the exact starting
 * frame of the shot, or only a visual reference.
 */
export const buildReferenceRoleChange = (role: ShotEdit['reference_mode']): Partial<ShotEdit> =>
  role === 'first_frame'
    ? { ...NO_OTHER_REFERENCES, reference_mode: role }
    : { reference_mode: role }

/**
 * Returns the changes to an edit that add a frame of a saved clip as a reference. The user can
 * select another frame of the clip afterwards.
 */
export const buildAddReferenceFrameChange = (
  edit: ShotEdit,
  shot: number,
  clipSeconds: number,
): Partial<ShotEdit> => ({
  reference_clip_frames: [
    ...edit.reference_clip_frames,
    { shot, at: roundToHundredths(Math.max(0, Math.min(1, clipSeconds - 0.1))) },
  ],
})

export const roundToHundredths = (seconds: number): number => Math.round(seconds * 100) / 100

/**
 * Returns why the generated preview of a shot can't be used as its starting frame or as a visual
 * reference, or null if it can.
 */
export function getStillImageReferenceError(
  edit: ShotEdit,
  fileId: number,
  role: ShotEdit['reference_mode'],
): string | null {
  if (role === 'first_frame') return null
  if (hasStartingFrame(edit) && edit.reference_file_id !== fileId)
    return 'An exact starting frame cannot be combined with a visual reference. Change or remove the starting frame first.'
  return !getShotReferenceFileIds(edit).includes(fileId) && hasMaxShotReferences(edit)
    ? TOO_MANY_REFERENCES
    : null
}

export function buildStillImageReferenceChange(
  edit: ShotEdit,
  fileId: number,
  role: ShotEdit['reference_mode'],
): Partial<ShotEdit> {
  if (role === 'first_frame')
    return { ...buildReferenceRoleChange(role), reference_file_id: fileId }
  if (edit.reference_file_id === fileId) return buildReferenceRoleChange(role)
  return getChangesToAddReference(edit, { id: fileId, mime: 'image/jpeg' })
}

/** Returns the saved clips of a movie with their shot numbers and labels. */
export function getSavedClips(render: VideoRender) {
  const shots = getRenderPlan(render)?.shots ?? []
  return (render.production?.clip_files ?? []).map((clip) => {
    const shot = shots.find(({ index }) => index === clip.shot)
    return {
      shot: clip.shot,
      fileId: clip.file_id,
      seconds: clip.seconds || DEFAULT_SECONDS,
      label: shot ? describeShot(shot) : `Saved source clip ${clip.shot}`,
    }
  })
}

function describeShot({ start, seconds, prompt }: PlanShot): string {
  const description = shortenText(prompt.replaceAll(/\s+/g, ' ').trim(), 85) || 'Scene'
  return `${Math.round(start)}–${Math.round(start + (seconds || DEFAULT_SECONDS))}s · ${description}`
}
