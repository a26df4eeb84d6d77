import type { ShotEdit, TimelineEdit } from '../edits.ts'
import { getShotClip } from '../plannedShots.ts'
import { getRenderPlan } from '../renders.ts'
import type { PlanShot, VideoRender } from '../renderRecords.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { confirmAndDiscardShotEdits } from '../studio/edits.ts'
import { createTimelineDraft } from './timelineRules.ts'

/** Returns the caption style and the voice of a shot, with defaults for missing values. */
const getCaptionStyleAndVoice = ({
  font_style,
  text_color,
  voice_persona,
}: Pick<PlanShot, 'font_style' | 'text_color' | 'voice_persona'>) => ({
  font_style: font_style ?? 'regular',
  text_color: text_color ?? '#ffffff',
  voice_persona: voice_persona ?? 'quorvin',
})

/**
 * Opens the editor for changing a shot. If the shot has no footage of its own, or the movie was
 * made from an earlier revision of the brief, opens the timeline editor instead.
 */
export function openShotEdit(studio: VideoStudioCore, render: VideoRender, shot: PlanShot): void {
  const { saved } = studio.brief.store.getState()
  const hasFootage = shot.kind === 'generated' || shot.kind === 'reuse'
  if (!hasFootage || render.revision !== saved?.revision) {
    openTimelineEdit(studio, render, shot, 'replace')
    return
  }
  if (!confirmAndDiscardShotEdits(studio)) return
  if (render.status !== 'completed') {
    studio.showNotice(
      'Finish the current video before editing a shot. Completed footage will be retained.',
      'warning',
    )
    return
  }
  if (!getShotClip(render, shot.index)) {
    studio.showNotice(
      'There is no saved source footage for this shot. Generate the missing shot first.',
      'warning',
    )
    return
  }
  const edit: ShotEdit = {
    ...NO_CHANGE,
    ...getCaptionStyleAndVoice(shot),
    render: render.id,
    shot: shot.index,
    seconds: shot.seconds,
    caption: shot.caption,
    voiceover: shot.voiceover,
  }
  studio.set({ shotEdit: { original: edit, current: edit }, sourceClip: null })
}

const NO_CHANGE = {
  mode: 'regenerate',
  direction: '',
  reference_file_id: null,
  reference_mode: 'subject',
  reference_image_file_ids: [],
  reference_video_file_ids: [],
  reference_clip_shots: [],
  reference_clip_frames: [],
  focus_start: null,
  focus_end: null,
  reference_notes: '',
} satisfies Partial<ShotEdit>

/**
 * Empty values for the shot editor. It's still rendered for a moment after the user has closed it,
 * when `shotEdit` is already null.
 */
export const CLOSED_SHOT: ShotEdit = {
  ...NO_CHANGE,
  ...getCaptionStyleAndVoice({ font_style: null, text_color: null, voice_persona: null }),
  render: 0,
  shot: 0,
  seconds: 0,
  caption: '',
  voiceover: '',
}

/**
 * Opens the editor that adds, replaces, removes or moves shots of a movie. It can also be used for
 * movies that were made from earlier revisions of the brief.
 */
export function openTimelineEdit(
  studio: VideoStudioCore,
  render: VideoRender,
  shot: PlanShot,
  action: TimelineEdit['action'],
  position?: number,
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
  if (!confirmAndDiscardShotEdits(studio)) return
  const edit: TimelineEdit = {
    render: render.id,
    action,
    shot: shot.index,
    position,
    prompt: '',
    ...getCaptionStyleAndVoice(shot),
    ...(action === 'insert' ? NEW_SHOT : getEditableShotFields(render, shot)),
  }
  const draft = createTimelineDraft(edit)
  studio.set({ timelineEdit: { original: draft, current: draft }, sourceClip: null })
}

const NEW_SHOT = {
  kind: 'generated',
  seconds: 4,
  caption: '',
  voiceover: '',
  asset_file_id: null,
} as const

export const CLOSED_TIMELINE = createTimelineDraft({
  ...CLOSED_SHOT,
  ...NEW_SHOT,
  action: 'insert',
  prompt: '',
})

function getEditableShotFields(render: VideoRender, shot: PlanShot) {
  const { kind, seconds, caption, voiceover, asset_file_id } = shot
  const assets = {
    image: asset_file_id,
    reuse: getShotClip(render, shot.index)?.file_id ?? asset_file_id,
    generated: null,
    title: null,
  }
  return { kind, seconds, caption, voiceover, asset_file_id: assets[kind] }
}

/**
 * Lets the user change a newly generated shot again: selects the movie that it was made for, and
 * opens the editor for this shot.
 */
export function editClipAgain(studio: VideoStudioCore, clip: VideoRender): void {
  const reviewed = getRenderPlan(clip)?.clip_review
  const source = studio.getState().renders.find(({ id }) => id === reviewed?.source_render_id)
  const shot = source && getRenderPlan(source)?.shots.find(({ index }) => index === reviewed?.shot)
  if (!source || !shot) {
    studio.showNotice(
      'The original version is unavailable. Select an earlier completed version in Versions to edit again.',
      'warning',
    )
    return
  }
  if (!confirmAndDiscardShotEdits(studio)) return
  studio.set({ selectedRenderId: source.id, selectedShotNumber: shot.index, awaitedClip: null })
  openShotEdit(studio, source, shot)
}
