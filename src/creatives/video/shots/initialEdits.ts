import type { ShotEdit } from '../edits.ts'
import { createTimelineDraft } from './timelineRules.ts'

export const DEFAULT_CAPTION_STYLE_AND_VOICE = {
  font_style: 'regular',
  text_color: '#ffffff',
  voice_persona: 'quorvin',
}

/** The settings for new footage when the user starts to edit a shot. */
export const INITIAL_FOOTAGE_SETTINGS = {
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

/** The content of a shot that the user adds to the timeline. */
export const NEW_SHOT = {
  kind: 'generated',
  seconds: 4,
  caption: '',
  voiceover: '',
  asset_file_id: null,
} as const

// The editors are still rendered for a moment after the user has closed them, when the edit in the
// state is already null. They then show these values.

export const PLACEHOLDER_SHOT_EDIT: ShotEdit = {
  ...INITIAL_FOOTAGE_SETTINGS,
  ...DEFAULT_CAPTION_STYLE_AND_VOICE,
  renderId: 0,
  shot: 0,
  seconds: 0,
  caption: '',
  voiceover: '',
}

export const PLACEHOLDER_TIMELINE_EDIT = createTimelineDraft({
  ...PLACEHOLDER_SHOT_EDIT,
  ...NEW_SHOT,
  action: 'insert',
  prompt: '',
})
