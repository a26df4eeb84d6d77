import { record, text, type Read } from '../../../lib/read.ts'
import type { ShotEdit } from '../edits.ts'
import type { RenderCall } from '../planRequest.ts'
import { planOf, usedCharacterImageFallback, type VideoRender } from '../renders.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'
import { closeEdits } from '../studio/edits.ts'
import { requestRender } from '../studio/requestRender.ts'

/** What to generate from an edited shot: only the clip, for review, or the whole movie. */
export type Remake = 'clip' | 'movie'

export async function remakeShot(
  studio: VideoStudioCore,
  render: VideoRender,
  what: Remake,
): Promise<void> {
  const edit = studio.getState().shotEdit?.current
  if (edit?.render !== render.id) return
  if (what === 'clip' && !studio.getState().options?.clip_review_version) {
    studio.tell(
      'Clip review needs the matching video backend. The saved movie has not changed.',
      'warning',
    )
    return
  }
  await sendEdit(studio, render, remakeCall(render, edit, what))
}

/**
 * Requests the plan for an edit and closes its editor once the plan exists. If the footage of the
 * version can't be reused, the whole version is planned again without the edit, so the editor stays
 * open.
 */
export async function sendEdit(
  studio: VideoStudioCore,
  render: VideoRender,
  call: RenderCall,
): Promise<boolean> {
  const hasPlan = await requestRender(studio, { ...call, resume: render })
  if (hasPlan && !usedCharacterImageFallback(render)) closeEdits(studio)
  return hasPlan
}

/** Reuses all other shots, unless the whole movie has to be generated again. */
export function remakeCall(render: VideoRender, edit: ShotEdit, what: Remake): RenderCall {
  const { shot, mode } = edit
  if (what === 'clip')
    return {
      replace: mode === 'regenerate' ? [shot] : [],
      shotEdit: edit,
      clipShot: shot,
    }
  const replace = (planOf(render)?.shots ?? [])
    .filter(({ kind }) => kind === 'generated' || kind === 'reuse')
    .map(({ index }) => index)
  const shotEdit = replace.includes(shot) ? { ...edit, mode: 'regenerate' as const } : edit
  return { replace, shotEdit }
}

const readProposal = record({ prompt: text, changes: text, risks: text, prepared_by: text })

export type ShotProposal = Read<typeof readProposal>

/** Requests a better description of the edit. No footage is generated. */
export async function preparePrompt(
  studio: VideoStudioCore,
  edit: ShotEdit,
): Promise<ShotProposal> {
  const { reference_mode, reference_file_id, caption, voiceover, reference_clip_shots } = edit
  const { seconds, ...context } = contextOf(studio, edit)
  const proposal = await studio.request(
    'videos/shot-prompt',
    {
      ...context,
      ...(studio.getState().options?.shot_duration_edit_version && { seconds }),
      direction: edit.direction,
      caption,
      voiceover,
      reference_clip_shots,
      reference_image_file_ids: imagesOf(
        edit,
        reference_mode === 'subject' ? reference_file_id : null,
      ),
      selected_model: studio.getEnvironment().model,
    },
    { takesLong: true, read: readProposal, fallback: 'The edit prompt was not prepared.' },
  )
  if (!proposal.prompt)
    throw new Error('The edit prompt was not prepared. The current movie is unchanged.')
  return proposal
}

/** Returns the data for generating a still of the edited shot. */
export const stillOrder = (studio: VideoStudioCore, edit: ShotEdit) => ({
  ...contextOf(studio, edit),
  direction:
    edit.direction.trim() ||
    'Preview the saved shot using the selected visual references. Keep its other visual instructions.',
  reference_image_file_ids: imagesOf(edit, edit.reference_file_id),
})

function contextOf(studio: VideoStudioCore, edit: ShotEdit) {
  const { saved } = studio.brief.store.getState()
  if (!saved) throw new Error('Save the brief first.')
  const { render, shot, seconds, reference_file_id, reference_mode, reference_notes } = edit
  const { reference_video_file_ids, reference_clip_frames, focus_start, focus_end } = edit
  return {
    workspace_id: saved.id,
    render_id: render,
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

const imagesOf = ({ reference_image_file_ids }: ShotEdit, first: number | null): number[] =>
  first === null ? reference_image_file_ids : [first, ...reference_image_file_ids]
