import type { RenderPlan, VideoRender } from './renderRecords.ts'

// A render is one version of a video, from the plan to the finished movie.

export const getRenderPlan = ({ preview }: VideoRender): RenderPlan | null =>
  preview.production_plan

/** Returns the selected version of the video, or the newest one if none is selected. */
export const getSelectedOrFirstRender = ({
  renders,
  selectedRenderId,
}: {
  renders: readonly VideoRender[]
  selectedRenderId: number | null
}): VideoRender | null => renders.find(({ id }) => id === selectedRenderId) ?? renders[0] ?? null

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
