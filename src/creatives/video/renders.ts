import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import type { PlanShot, RenderClip, RenderPlan, VideoRender } from './renderRecords.ts'

/**
 * Returns the newly loaded versions of a video, which the code calls renders. Unchanged versions
 * remain the same objects, so that only changed ones re-render.
 */
export function reuseUnchangedRenders(
  previous: readonly VideoRender[],
  newer: readonly VideoRender[],
): readonly VideoRender[] {
  const result = newer.map((render) => {
    const previousRender = previous.find(({ id }) => id === render.id)
    return previousRender && sameJsonContent(previousRender, render) ? previousRender : render
  })
  const isUnchanged =
    result.length === previous.length && result.every((render, index) => render === previous[index])
  return isUnchanged ? previous : result
}

export const getRenderPlan = ({ preview }: VideoRender): RenderPlan | null =>
  preview.production_plan

/**
 * Returns how the speaker's lips are animated in this version, or an empty string if they aren't.
 */
export function renderModeLabel(render: VideoRender): string {
  const plan = getRenderPlan(render)
  if (plan?.audio_reference) return 'Audio-reference animation'
  if (!plan?.settings.lip_sync) return ''
  return plan.settings.lip_sync_tier === 'advanced' ? 'Advanced lip sync' : 'Basic lip sync'
}

/**
 * Returns the saved clip of a shot, before it was edited into the movie. While a version is being
 * generated, finished clips are already included.
 */
export const getShotClip = (
  { production, progress }: VideoRender,
  shot: number | null | undefined,
): RenderClip | undefined =>
  [...(production?.clip_files ?? []), ...(progress?.clip_files ?? [])].find(
    (clip) => clip.shot === shot,
  )

/** Returns the shot of a movie with this number, or the first shot if there is none. */
export function getPlannedShotOrFirst(
  render: VideoRender,
  index: number | null,
): PlanShot | undefined {
  const shots = getRenderPlan(render)?.shots ?? []
  return shots.find((shot) => shot.index === index) ?? shots[0]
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

/**
 * Returns the ID of the movie that a new version is based on, if only a part of the movie was
 * changed.
 */
const getSourceMovieId = (render: VideoRender): number | undefined => {
  const plan = getRenderPlan(render)
  return plan?.clip_review?.source_render_id ?? plan?.timeline_source?.render_id
}

/**
 * Returns the finished movie whose storyboard is shown next to the selected version of the video:
 * the version itself or, if it isn't finished, the movie that it changes. If it doesn't change one,
 * returns the newest finished movie.
 */
export function findCompletedMovieForStoryboard(
  selectedRender: VideoRender | null,
  renders: readonly VideoRender[],
): VideoRender | null {
  if (selectedRender?.status === 'completed') return selectedRender
  const completedMovies = renders.filter(({ status }) => status === 'completed')
  const sourceMovieId = selectedRender && getSourceMovieId(selectedRender)
  const movie = sourceMovieId
    ? completedMovies.find(({ id }) => id === sourceMovieId)
    : completedMovies[0]
  return movie ?? null
}
