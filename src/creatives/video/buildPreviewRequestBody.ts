import type { ShotEdit, TimelineEdit } from './edits.ts'
import type { RenderOptions } from './getExistingRenderOrBuildRequest.ts'
import type { VideoOptions } from './options.ts'

/** The content of a request to `videos/preview`. */
export interface PreviewRequestBody {
  workspace_id: number
  expected_revision: number
  sample_seconds: 8 | null
  /** Makes the service only create a plan. Nothing is generated until the user confirms it. */
  generate_now: false
  clip_review_only?: true
  resume_render_id?: number
  replace_shots?: readonly number[]
  timeline_edit?: Omit<TimelineEdit, 'renderId'>
  lip_sync_redo?: 'basic' | 'advanced'
  shot_edit?: Partial<ShotEdit>
}

export function buildPreviewRequestBody(
  options: RenderOptions,
  brief: { id: number; revision: number },
  serviceFeatures: VideoOptions,
): PreviewRequestBody {
  const {
    reusedRender,
    regeneratedShots = [],
    shotEdit,
    shotToReview,
    timelineEdit,
    sample,
    lipSync,
  } = options
  const canReviewClip = serviceFeatures.clip_review_version
  return {
    workspace_id: brief.id,
    expected_revision: brief.revision,
    sample_seconds: sample ? 8 : null,
    generate_now: false,
    ...(shotToReview !== undefined && canReviewClip && { clip_review_only: true }),
    ...(reusedRender && {
      resume_render_id: reusedRender.id,
      replace_shots: regeneratedShots,
      ...(timelineEdit && { timeline_edit: toTimelineEditPayload(timelineEdit) }),
      ...(lipSync && { lip_sync_redo: lipSync }),
      ...(shotEdit && { shot_edit: toShotEditPayload(shotEdit, serviceFeatures) }),
    }),
  }
}

const toTimelineEditPayload = ({ renderId: _, ...edit }: TimelineEdit) => edit

function toShotEditPayload(
  { renderId: _, seconds, ...edit }: ShotEdit,
  serviceFeatures: VideoOptions,
) {
  return serviceFeatures.shot_duration_edit_version ? { ...edit, seconds } : edit
}
