import { confirmAction } from '../../../kit/ui/index.ts'
import { buildNextVideoInSeries, buildNewVideoProject } from '../editProject.ts'
import type { VideoProduction } from '../project.ts'
import { SHORT_DURATION_MS, type VideoStudioCore } from './createVideoStudio.ts'
import { hasUnsentMovieEdits } from './edits.ts'

const hasUnsavedVideoChanges = (studio: VideoStudioCore): boolean =>
  studio.brief.store.getState().dirty || hasUnsentMovieEdits(studio.getState())

/**
 * Asks for confirmation before unsaved changes to the open video brief are discarded. Returns
 * whether to continue.
 */
export const confirmDiscardVideo = (studio: VideoStudioCore): boolean =>
  !hasUnsavedVideoChanges(studio) || confirmAction('Discard unsaved video changes?')

/**
 * Opens a saved video brief and shows its movie. Asks first if the open one has unsaved changes.
 *
 * `isAutomatic` is for a brief that the assistant has just created. The brief is then shown instead
 * of the movie. If another open brief has unsaved changes, nothing happens.
 */
export async function openVideo(
  studio: VideoStudioCore,
  id: number,
  { isAutomatic = false } = {},
): Promise<void> {
  if (studio.getState().busy) return
  const canReplaceOpenVideo = isAutomatic
    ? !hasUnsavedVideoChanges(studio)
    : confirmDiscardVideo(studio)
  if (!canReplaceOpenVideo) return
  studio.setState({ openingVideoId: id })
  await studio.runExclusive(async () => {
    if (!(await studio.brief.open(id))) return
    // Videos only open automatically when the assistant has just created them. They have no movie
    // yet, so show the brief.
    studio.resetBriefState({ view: 'editor', section: isAutomatic ? 'Brief' : 'Renders' })
    const { saved } = studio.brief.store.getState()
    studio.showNotice(
      `Loaded saved revision ${saved?.revision}. Brief and Storyboard are up to date.`,
      'success',
      SHORT_DURATION_MS,
    )
  })
  studio.setState({ openingVideoId: null })
}

/**
 * Opens a video from a list. If it is already open and has unsaved changes, it isn't loaded again.
 */
export function openOrResumeVideo(studio: VideoStudioCore, id: number): void {
  const isOpen = studio.brief.store.getState().saved?.id === id
  if (isOpen && hasUnsavedVideoChanges(studio)) studio.setState({ view: 'editor' })
  else void openVideo(studio, id)
}

/** Starts a new video brief. Asks first if the open one has unsaved changes. */
export function startNewVideoBrief(
  studio: VideoStudioCore,
  workflow: VideoProduction['workflow'] = 'simple',
): void {
  const { busy, options } = studio.getState()
  if (busy || !confirmDiscardVideo(studio)) return
  studio.brief.start(buildNewVideoProject(workflow, options))
  studio.resetBriefState({ view: 'editor' })
}

/** Starts a brief for the next video of the series, with the same references, voice and style. */
export function startNextVideoInSeries(studio: VideoStudioCore): void {
  const { draft, saved, dirty } = studio.brief.store.getState()
  if (studio.getState().busy || !draft || !saved || dirty) return
  // The brief is saved, but there may be unsent edits of its movie.
  if (!confirmDiscardVideo(studio)) return
  studio.brief.start(buildNextVideoInSeries(draft))
  studio.resetBriefState({ view: 'editor' })
  studio.showNotice(
    'New independent brief with the same references, voice and visual settings. Replace the direction and add the next script; no video was generated.',
  )
}

/**
 * Restores unsaved changes to a video brief that were stored before the panel was closed or the
 * page was reloaded.
 */
export function recoverVideoDraft(studio: VideoStudioCore): void {
  if (studio.brief.recover())
    studio.showNotice('Recovered your video draft. Save or discard it before rendering.')
}
