import type { ShotEdit } from '../edits.ts'

/** The part of a saved clip that the user has marked because it contains a mistake. */
export type MarkedRange = Pick<ShotEdit, 'focus_start' | 'focus_end'>

/** The longest part of a clip that can be used, in seconds. */
const MAX_CLIP_S = 8
/**
 * The shortest part of a clip that can be used, or marked because it contains a mistake, in
 * seconds.
 */
const MIN_CLIP_S = 0.1
/**
 * The last frame of a clip is displayed by going to this many seconds before its end, because there
 * is no frame at the very end.
 */
const LAST_S = 0.01

/**
 * Returns how many seconds of a clip can be selected. `loadedLength` is the actual length, or null
 * until the player has loaded the clip.
 */
export function getUsableClipSeconds(
  expectedLength: number,
  loadedLength: number | null,
  usedSeconds = Infinity,
): number {
  const length = loadedLength ?? Math.max(MIN_CLIP_S, expectedLength)
  return Math.max(MIN_CLIP_S, Math.min(MAX_CLIP_S, length, usedSeconds))
}

const clamp = (low: number, value: number, high: number) => Math.max(low, Math.min(value, high))

/** Limits a time to the range in which the clip shows a frame. At the very end, there is none. */
export const clampTimeToClip = (time: number, clipLength: number): number =>
  clamp(0, time, clipLength - LAST_S)

export function getRangeWithNewStart(
  { focus_end }: MarkedRange,
  time: number,
  clipLength: number,
): MarkedRange {
  const start = clamp(0, time, clipLength - MIN_CLIP_S)
  const end = Math.min(clipLength, Math.max(start + MIN_CLIP_S, focus_end ?? clipLength))
  return { focus_start: roundToHundredths(start), focus_end: roundToHundredths(end) }
}

export function getRangeWithNewEnd(
  { focus_start }: MarkedRange,
  time: number,
  clipLength: number,
): MarkedRange {
  const end = clamp(MIN_CLIP_S, time, clipLength)
  const start = Math.min(focus_start ?? 0, end - MIN_CLIP_S)
  return { focus_start: roundToHundredths(start), focus_end: roundToHundredths(end) }
}

/** Formats a time, for example "4.0s". */
export const formatClipSeconds = (seconds: number): string => `${seconds.toFixed(1)}s`

export const roundToHundredths = (seconds: number): number => Math.round(seconds * 100) / 100
