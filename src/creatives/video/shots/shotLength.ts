import type { ShotEdit } from '../edits.ts'
import { getMaxVideoSeconds, type VideoOptions } from '../options.ts'
import { getSavedClip, formatSecondsWithoutUnit } from '../plannedShots.ts'
import { getRenderPlan } from '../renders.ts'
import type { VideoRender } from '../renderRecords.ts'

/**
 * Information about the edited shot and its movie, such as lengths and limits. It doesn't depend on
 * which shot is selected in the timeline.
 */
export type ShotDetails = ReturnType<typeof getShotDetails>

/** Length in seconds to assume for a shot, clip or movie whose length is unknown. */
export const DEFAULT_SECONDS = 4

export function getShotDetails(render: VideoRender, index: number, options: VideoOptions | null) {
  const plan = getRenderPlan(render)
  const shot = plan?.shots.find((each) => each.index === index)
  const clip = getSavedClip(render, index)
  const shotSeconds = shot?.seconds || DEFAULT_SECONDS
  /** Whether an approved recording determines the timing and the voice of the movie. */
  const isAudioDriven = plan?.audio_reference ?? false
  return {
    index,
    start: shot?.start ?? 0,
    shotSeconds,
    isAudioDriven,
    canChangeLength: Boolean(options?.shot_duration_edit_version) && !isAudioDriven,
    clipId: clip?.file_id ?? null,
    /** Length of the shot's saved clip, in seconds. */
    clipSeconds: clip?.seconds || shotSeconds,
    /**
     * Length of the shot's footage before it was trimmed, in seconds. A longer shot requires new
     * footage.
     */
    footageSeconds: clip?.native_seconds || shot?.native_seconds || shotSeconds,
    movieSeconds: plan?.seconds || DEFAULT_SECONDS,
    maxMovieSeconds: getMaxVideoSeconds(options),
  }
}

export const MAX_SHOT_SECONDS = 8
export const MIN_MOVIE_SECONDS = 4

export const isValidShotLength = (seconds: number): boolean =>
  Number.isInteger(seconds) && seconds >= 1 && seconds <= MAX_SHOT_SECONDS

const getMovieSecondsAfterShotEdit = (
  newShotSeconds: number,
  details: Pick<ShotDetails, 'movieSeconds' | 'shotSeconds'>,
): number => details.movieSeconds + newShotSeconds - details.shotSeconds

/**
 * Describes how an edit changes the length of a shot and its movie, for example "4s → 6s ·
 * 26-second movie". Empty if the new length is invalid.
 */
export function describeShotLengthChange(seconds: number, details: ShotDetails): string {
  if (!isValidShotLength(seconds)) return ''
  const newMovieSeconds = getMovieSecondsAfterShotEdit(seconds, details)
  return `${formatSecondsWithoutUnit(details.shotSeconds)}s → ${seconds}s · ${formatSecondsWithoutUnit(newMovieSeconds)}-second movie`
}

/**
 * Returns why a shot can't have the length that the user has entered, or null if it can. Set
 * `isMovieRegenerated` if all shots get new footage, even in the mode `keep_footage`.
 */
export function getShotLengthError(
  edit: Pick<ShotEdit, 'mode' | 'seconds'>,
  details: ShotDetails,
  { isMovieRegenerated = false } = {},
): string | null {
  if (!details.canChangeLength) return null
  if (!isValidShotLength(edit.seconds))
    return `Choose 1–${MAX_SHOT_SECONDS} whole seconds for this shot.`
  const newMovieSeconds = getMovieSecondsAfterShotEdit(edit.seconds, details)
  if (newMovieSeconds < MIN_MOVIE_SECONDS || newMovieSeconds > details.maxMovieSeconds)
    return `The edited movie must be ${MIN_MOVIE_SECONDS}–${details.maxMovieSeconds} seconds. Adjust this shot length.`
  const isFootageKept = edit.mode === 'keep_footage' && !isMovieRegenerated
  if (isFootageKept && edit.seconds > details.footageSeconds)
    return `This saved source has up to ${formatSecondsWithoutUnit(details.footageSeconds)} seconds. Choose Make new footage to generate a longer shot.`
  return null
}
