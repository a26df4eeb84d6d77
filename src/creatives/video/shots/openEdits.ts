import type { ShotEdit, TimelineEdit } from '../edits.ts'
import { getSavedClip } from '../plannedShots.ts'
import { getRenderPlan } from '../renders.ts'
import type { PlanShot, VideoRender } from '../renderRecords.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { confirmAndDiscardShotOrTimelineEdits } from '../studio/edits.ts'
import {
  DEFAULT_CAPTION_STYLE_AND_VOICE,
  INITIAL_FOOTAGE_SETTINGS,
  NEW_SHOT,
} from './initialEdits.ts'
import { createTimelineDraft } from './timelineRules.ts'

/**
 * Opens the editor for changing a shot. If the shot has no footage of its own, or the movie was
 * made from an earlier revision of the brief, opens the timeline editor instead.
 */
export function openShotEdit(studio: VideoStudioCore, render: VideoRender, shot: PlanShot): void {
  const { saved } = studio.brief.store.getState()
  const hasFootage = shot.kind === 'generated' || shot.kind === 'reuse'
  if (!hasFootage || render.revision !== saved?.revision) {
    openTimelineEdit(studio, render, shot, { action: 'replace' })
    return
  }
  if (!confirmAndDiscardShotOrTimelineEdits(studio)) return
  const blockReason = getShotEditBlockReason(render, shot)
  if (blockReason) {
    studio.showNotice(blockReason, 'warning')
    return
  }
  const edit: ShotEdit = {
    ...INITIAL_FOOTAGE_SETTINGS,
    ...getCaptionStyleAndVoice(shot),
    renderId: render.id,
    shot: shot.index,
    seconds: shot.seconds,
    caption: shot.caption,
    voiceover: shot.voiceover,
  }
  studio.setState({ shotEdit: { original: edit, current: edit }, selectedSavedClip: null })
}

/** Returns why a shot with footage can't be edited, or null if it can. */
function getShotEditBlockReason(render: VideoRender, shot: PlanShot): string | null {
  if (render.status !== 'completed')
    return 'Finish the current video before editing a shot. Completed footage will be retained.'
  if (!getSavedClip(render, shot.index))
    return 'There is no saved source footage for this shot. Generate the missing shot first.'
  return null
}

/**
 * Opens the editor that adds, replaces, removes or moves shots of a movie. It can also be used for
 * movies that were made from earlier revisions of the brief.
 */
export function openTimelineEdit(
  studio: VideoStudioCore,
  render: VideoRender,
  shot: PlanShot,
  { action, position }: Pick<TimelineEdit, 'action' | 'position'>,
): void {
  const { saved, dirty } = studio.brief.store.getState()
  const { busy, options } = studio.getState()
  if (busy || dirty || !saved || render.status !== 'completed') return
  if (!options?.timeline_edit_version) {
    studio.showNotice(
      'Timeline replacement needs the matching Video studio update. The movie is unchanged.',
      'warning',
    )
    return
  }
  if (!confirmAndDiscardShotOrTimelineEdits(studio)) return
  const edit: TimelineEdit = {
    renderId: render.id,
    action,
    shot: shot.index,
    position,
    prompt: '',
    ...getCaptionStyleAndVoice(shot),
    ...(action === 'insert' ? NEW_SHOT : getShotContent(render, shot)),
  }
  const draft = createTimelineDraft(edit)
  studio.setState({ timelineEdit: { original: draft, current: draft }, selectedSavedClip: null })
}

const getCaptionStyleAndVoice = ({ font_style, text_color, voice_persona }: PlanShot) => ({
  font_style: font_style ?? DEFAULT_CAPTION_STYLE_AND_VOICE.font_style,
  text_color: text_color ?? DEFAULT_CAPTION_STYLE_AND_VOICE.text_color,
  voice_persona: voice_persona ?? DEFAULT_CAPTION_STYLE_AND_VOICE.voice_persona,
})

/** Returns the current content of a shot, which the user can change in the timeline editor. */
function getShotContent(render: VideoRender, shot: PlanShot) {
  const { kind, seconds, caption, voiceover } = shot
  return { kind, seconds, caption, voiceover, asset_file_id: getDisplayedFileId(render, shot) }
}

/** Returns the file ID of the picture or video that the shot shows, or null if it has none. */
function getDisplayedFileId(render: VideoRender, shot: PlanShot): number | null {
  if (shot.kind === 'image') return shot.asset_file_id
  if (shot.kind === 'reuse') return getSavedClip(render, shot.index)?.file_id ?? shot.asset_file_id
  return null
}

/**
 * Lets the user change a newly generated shot again: selects the movie that it was made for, and
 * opens the editor for this shot. `clip` is a render of its own, which contains only the new shot.
 */
export function editClipAgain(studio: VideoStudioCore, clip: VideoRender): void {
  const reviewed = getRenderPlan(clip)?.clip_review
  const movie = studio.getState().renders.find(({ id }) => id === reviewed?.source_render_id)
  const shot = movie && getRenderPlan(movie)?.shots.find(({ index }) => index === reviewed?.shot)
  if (!movie || !shot) {
    studio.showNotice(
      'The original version is unavailable. Select an earlier completed version in Versions to edit again.',
      'warning',
    )
    return
  }
  // Ask before another movie is selected. `openShotEdit` then finds no more edits to ask about.
  if (!confirmAndDiscardShotOrTimelineEdits(studio)) return
  studio.setState({ selectedRenderId: movie.id, selectedShotNumber: shot.index, awaitedShot: null })
  openShotEdit(studio, movie, shot)
}
