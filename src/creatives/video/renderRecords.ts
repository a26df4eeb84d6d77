import {
  flag,
  id,
  list,
  optional,
  number,
  oneOf,
  object,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'

// A render is one version of a video. Users see renders as "Generated videos." What was planned is
// in `preview`, and what was generated is in `production`.

const readPlanShot = object({
  /** The shot's number, starting at 1. */
  index: id,
  /** When the shot starts, in seconds from the start of the movie. */
  start: number,
  seconds: number,
  /**
   * What the shot shows, for example a title card or generated footage. Unknown values are read as
   * title cards.
   */
  kind: oneOf('title', 'generated', 'reuse', 'image'),
  prompt: text,
  caption: text,
  voiceover: text,
  font_style: optional(textId),
  text_color: optional(textId),
  voice_persona: optional(textId),
  /** File ID of the picture or clip that the shot shows. */
  asset_file_id: optional(id),
  /** File ID of the character or product image that guides the footage. */
  reference_file_id: optional(id),
  /** File ID of the picture with which the footage starts. */
  source_file_id: optional(id),
  speaker_visible: flag,
  /** Whether the shot continues the one before it. */
  continue_previous: flag,
  /** Number of the storyboard scene on which this shot is based, starting at 1. */
  scene_index: optional(id),
  /** Length of the shot's footage before it was trimmed, in seconds. */
  native_seconds: optional(number),
})

export type PlanShot = Read<typeof readPlanShot>

const readRenderClip = object({
  shot: id,
  file_id: id,
  /** File ID of the clip after its picture was synchronized with the approved recording. */
  synced_file_id: optional(id),
  seconds: optional(number),
  /** Length of the clip before it was trimmed to the length of the shot, in seconds. */
  native_seconds: optional(number),
  audio_reference: flag,
})

/** The source footage of one shot. */
export type RenderClip = Read<typeof readRenderClip>

const readPlanSettings = object({
  lip_sync: flag,
  lip_sync_tier: oneOf('basic', 'advanced'),
  output_size: oneOf('720p', 'web'),
  source_role: oneOf('first_frame', 'subject'),
  narration: oneOf('voice', 'captions'),
  native_audio: flag,
  website: text,
  logo_file_id: optional(id),
  music_file_id: optional(id),
  music_prompt: text,
})

const readRenderPlan = object({
  shots: list(readPlanShot),
  seconds: number,
  /** Whether the footage is generated from the approved recording of the script. */
  audio_reference: flag,
  /** Whether this plan is for the 8-second test video. */
  sample: flag,
  /** Whether this plan only repeats the lip sync of an existing video. */
  lip_sync_redo: flag,
  settings: readPlanSettings,
  source_file_id: optional(id),
  /**
   * Set if the plan only regenerates one shot of an existing movie. Contains the number of the shot
   * and the ID of the movie.
   */
  clip_review: optional(object({ shot: id, source_render_id: id })),
  /** The movie whose timeline was edited to create this version. */
  timeline_source: optional(object({ render_id: id, revision: number })),
  warnings: list(text),
  reference_files: optional(list(object({ id, name: text }))),
})

export type RenderPlan = Read<typeof readRenderPlan>

const readRenderResult = object({
  clip_files: list(readRenderClip),
  scene_files: list(object({ scene: id, seconds: number, file_id: id })),
  review: optional(
    object({
      visual: text,
      motion_and_timing: text,
      audio: text,
      /** What the movie is suitable for. */
      application: text,
      limitations: text,
      revision_check: optional(object({ explanation: text })),
      identity_check: optional(object({ status: text, explanation: text })),
    }),
  ),
  /** A note for the user about the limits of the automatic review. */
  review_limit: text,
  /** "violated" if the reviewer has noticed that a requested change is still missing. */
  revision_review_status: text,
  warnings: list(text),
  failure: optional(object({ effect_uncertain: flag, provider_status: text })),
  /** Greater than 0 while it's unknown whether a request to the AI provider has succeeded. */
  credits_pending: number,
  audio_reference: flag,
  /** If this is empty, the movie's music is a permanent part of it and can't be replaced. */
  mix_master_relative_path: text,
})

export type RenderResult = Read<typeof readRenderResult>

const readRenderProgress = object({
  stage: text,
  shot: number,
  shot_count: number,
  updated_at: optional(text),
  clip_files: list(readRenderClip),
})

export type RenderProgress = Read<typeof readRenderProgress>

export const readRender = object({
  id,
  /** The revision of the video brief from which this version was planned. */
  revision: number,
  status: text,
  file_id: optional(id),
  message: text,
  delivered_seconds: optional(number),
  lip_sync_redo_reason: text,
  preview: object({
    production_plan: optional(readRenderPlan),
    aspect_ratio: text,
    seconds: number,
    reference_notice: text,
    prompt: text,
    thread_id: optional(id),
  }),
  production: optional(readRenderResult),
  progress: optional(readRenderProgress),
})

export type VideoRender = Read<typeof readRender>

/**
 * Reads the list of a video's versions. It is null if the response doesn't contain a list, so that
 * versions that are still being generated aren't treated as missing.
 */
export const readRenders = object({ renders: optional(list(readRender)) })
