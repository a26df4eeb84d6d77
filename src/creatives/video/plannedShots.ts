import { getRenderPlan } from './renders.ts'
import type { PlanShot, RenderClip, VideoRender } from './renderRecords.ts'

/**
 * Returns the saved clip of a shot, before it was edited into the movie. While a version is being
 * generated, finished clips are already included.
 */
export const getSavedClip = (
  { production, progress }: VideoRender,
  shotNumber: number | null | undefined,
): RenderClip | undefined =>
  [...(production?.clip_files ?? []), ...(progress?.clip_files ?? [])].find(
    ({ shot }) => shot === shotNumber,
  )

/** Returns the shot of a movie with this number, or the first shot if there is none. */
export function getPlannedShotOrFirst(
  render: VideoRender,
  shotNumber: number | null,
): PlanShot | undefined {
  const shots = getRenderPlan(render)?.shots ?? []
  return shots.find(({ index }) => index === shotNumber) ?? shots[0]
}

/** Returns a time in the movie at which the shot is visible. */
export const getPreviewTimeOfShot = ({
  start,
  seconds,
}: Pick<PlanShot, 'start' | 'seconds'>): number => start + Math.min(0.5, seconds / 2)

/** Formats a number of seconds without its unit, for example "4" or "4.25". */
export const formatSecondsWithoutUnit = (seconds: number): string =>
  String(Math.round(seconds * 100) / 100)

/** Formats the time range of a shot, for example "4–8s". */
export const formatShotTimeRange = (shot: Pick<PlanShot, 'start' | 'seconds'>): string =>
  `${formatSecondsWithoutUnit(shot.start)}–${formatSecondsWithoutUnit(shot.start + shot.seconds)}s`
