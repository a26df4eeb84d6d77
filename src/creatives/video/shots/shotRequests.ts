import { object, text, type Read } from '../../../lib/read.ts'
import type { ShotEdit } from '../edits.ts'
import type { RenderOptions } from '../getExistingRenderOrBuildRequest.ts'
import { getRenderPlan } from '../renders.ts'
import { canReuseFootage } from '../renderStatus.ts'
import type { VideoRender } from '../renderRecords.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { discardShotOrTimelineEdits } from '../studio/edits.ts'
import { requestRenderPlan } from '../studio/requestRenderPlan.ts'

/**
 * What to render after a shot was edited: only its new clip, so that the user can review it, or the
 * whole movie.
 */
export type RenderScope = 'clip' | 'movie'

export async function requestPlanForShotEdit(
  studio: VideoStudioCore,
  render: VideoRender,
  scope: RenderScope,
): Promise<void> {
  const edit = studio.getState().shotEdit?.current
  if (edit?.renderId !== render.id) return
  if (scope === 'clip' && !studio.getState().options?.clip_review_version) {
    studio.showNotice(
      'Clip review needs the matching video backend. The saved movie has not changed.',
      'warning',
    )
    return
  }
  const renderOptions =
    scope === 'clip' ? getRenderOptionsForClip(edit) : getRenderOptionsForMovie(render, edit)
  await requestPlanForEdit(studio, render, renderOptions)
}

/**
 * Requests the plan for a new version of the movie with the user's edit, and closes the editor if
 * this succeeds. Returns whether there is a plan.
 */
export async function requestPlanForEdit(
  studio: VideoStudioCore,
  render: VideoRender,
  renderOptions: RenderOptions,
): Promise<boolean> {
  const hasPlan = await requestRenderPlan(studio, { ...renderOptions, reusedRender: render })
  // If the movie's footage can't be reused, the plan is for a fresh version without the edit. The
  // editor then stays open to keep the edit.
  if (hasPlan && canReuseFootage(render)) discardShotOrTimelineEdits(studio)
  return hasPlan
}

/** Returns the options for rendering only the edited shot, so that the user can review it. */
export const getRenderOptionsForClip = (edit: ShotEdit): RenderOptions => ({
  regeneratedShots: edit.mode === 'regenerate' ? [edit.shot] : [],
  shotEdit: edit,
  shotToReview: edit.shot,
})

/**
 * Returns the options for rendering the whole movie with an edited shot. All shots that have footage
 * get new footage, unlike pictures and title cards. This includes the edited shot, even if the user
 * has chosen to keep its footage.
 */
export function getRenderOptionsForMovie(render: VideoRender, edit: ShotEdit): RenderOptions {
  const regeneratedShots = (getRenderPlan(render)?.shots ?? [])
    .filter(({ kind }) => kind === 'generated' || kind === 'reuse')
    .map(({ index }) => index)
  const shotEdit = regeneratedShots.includes(edit.shot)
    ? { ...edit, mode: 'regenerate' as const }
    : edit
  return { regeneratedShots, shotEdit }
}

const readProposal = object({ prompt: text, changes: text, risks: text, prepared_by: text })

export type ShotProposal = Read<typeof readProposal>

/** Asks the service for a better description of how to change a shot. No footage is generated. */
export async function requestImprovedShotPrompt(
  studio: VideoStudioCore,
  edit: ShotEdit,
): Promise<ShotProposal> {
  const { reference_mode, reference_file_id, caption, voiceover, reference_clip_shots } = edit
  const { seconds, ...context } = getShotRequestFields(studio, edit)
  const proposal = await studio.request(
    'videos/shot-prompt',
    {
      ...context,
      ...(studio.getState().options?.shot_duration_edit_version && { seconds }),
      direction: edit.direction,
      caption,
      voiceover,
      reference_clip_shots,
      // The first picture is only a reference image if it isn't the exact starting frame.
      reference_image_file_ids: getReferenceImageIds(
        edit,
        reference_mode === 'subject' ? reference_file_id : null,
      ),
      selected_model: studio.getEnvironment().model,
    },
    { takesLong: true, read: readProposal, fallbackMessage: 'The edit prompt was not prepared.' },
  )
  if (!proposal.prompt)
    throw new Error('The edit prompt was not prepared. The current movie is unchanged.')
  return proposal
}

/** Returns the request data for generating a still image of the edited shot. */
export const buildStillPreviewRequest = (studio: VideoStudioCore, edit: ShotEdit) => ({
  ...getShotRequestFields(studio, edit),
  direction:
    edit.direction.trim() ||
    'Preview the saved shot using the selected visual references. Keep its other visual instructions.',
  // The still image is based on the first picture even if that is the exact starting frame.
  reference_image_file_ids: getReferenceImageIds(edit, edit.reference_file_id),
})

function getShotRequestFields(studio: VideoStudioCore, edit: ShotEdit) {
  const { saved } = studio.brief.store.getState()
  if (!saved) throw new Error('Save the brief first.')
  const { renderId, shot, seconds, reference_file_id, reference_mode, reference_notes } = edit
  const { reference_video_file_ids, reference_clip_frames, focus_start, focus_end } = edit
  return {
    workspace_id: saved.id,
    render_id: renderId,
    expected_revision: saved.revision,
    shot,
    seconds,
    reference_file_id,
    reference_mode,
    reference_notes,
    reference_video_file_ids,
    reference_clip_frames,
    focus_start,
    focus_end,
  }
}

const getReferenceImageIds = (
  { reference_image_file_ids }: ShotEdit,
  idToPutFirst: number | null,
): number[] =>
  idToPutFirst === null ? reference_image_file_ids : [idToPutFirst, ...reference_image_file_ids]
