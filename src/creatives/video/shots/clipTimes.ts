import type { ShotEdit } from '../edits.ts'

/** The part of a saved clip that the user has marked because it contains a mistake. */
export type MarkedRange = Pick<ShotEdit, 'focus_start' | 'focus_end'>

/** The longest part of a clip that can be selected, in seconds. */
const MAX_CLIP_SECONDS = 8
/**
 * The shortest part of a clip that can be selected, or marked because it contains a mistake, in
 * seconds.
 */
const MIN_CLIP_SECONDS = 0.1

/**
 * Returns how many seconds of a clip can be selected.
 * - `sourceSeconds`: the length of the clip, as the service has reported it
 * - `loadedSeconds`: its actual length, or null until the player has loaded the clip
 * - `usedSeconds`: how much of the clip the movie uses. If set, the rest can't be selected
 */
export const getSelectableSeconds = (
  sourceSeconds: number,
  loadedSeconds: number | null,
  usedSeconds = Infinity,
): number =>
  clamp(MIN_CLIP_SECONDS, Math.min(loadedSeconds ?? sourceSeconds, usedSeconds), MAX_CLIP_SECONDS)

/** How far before the end of a clip its last frame is. At the very end, there is no frame. */
const LAST_FRAME_OFFSET_SECONDS = 0.01

/** Limits a time to the range in which the clip shows a frame. */
export const clampTimeToClip = (time: number, clipSeconds: number): number =>
  clamp(0, time, clipSeconds - LAST_FRAME_OFFSET_SECONDS)

const clamp = (low: number, value: number, high: number) => Math.max(low, Math.min(value, high))

export function getRangeWithNewStart(
  { focus_end }: MarkedRange,
  time: number,
  clipSeconds: number,
): MarkedRange {
  const start = clamp(0, time, clipSeconds - MIN_CLIP_SECONDS)
  const end = Math.min(clipSeconds, Math.max(start + MIN_CLIP_SECONDS, focus_end ?? clipSeconds))
  return { focus_start: roundToHundredths(start), focus_end: roundToHundredths(end) }
}

export function getRangeWithNewEnd(
  { focus_start }: MarkedRange,
  time: number,
  clipSeconds: number,
): MarkedRange {
  const end = clamp(MIN_CLIP_SECONDS, time, clipSeconds)
  const start = Math.min(focus_start ?? 0, end - MIN_CLIP_SECONDS)
  return { focus_start: roundToHundredths(start), focus_end: roundToHundredths(end) }
}

/** Formats a time, for example "4.0s". */
export const formatClipSeconds = (seconds: number): string => `${seconds.toFixed(1)}s`

export const roundToHundredths = (seconds: number): number => Math.round(seconds * 100) / 100
