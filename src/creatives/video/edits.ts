/** A change of one shot of a finished movie. */
export interface ShotEdit {
  /** The movie that it belongs to. */
  render: number
  shot: number
  /** 0 while the field is empty. */
  seconds: number
  mode: 'regenerate' | 'keep_footage'
  direction: string
  caption: string
  voiceover: string
  voice_persona: string
  font_style: string
  text_color: string
  reference_file_id: number | null
  reference_mode: 'subject' | 'first_frame'
  reference_image_file_ids: number[]
  reference_video_file_ids: number[]
  reference_clip_shots: number[]
  reference_clip_frames: { shot: number; at: number }[]
  /** The marked mistake, in seconds of the saved clip. */
  focus_start: number | null
  focus_end: number | null
  reference_notes: string
}

/** A change of which shots a finished movie has, and in which order. */
export interface TimelineEdit {
  /** The movie that it belongs to. */
  render: number
  action: 'insert' | 'replace' | 'remove' | 'move'
  shot: number
  position?: number | undefined
  kind: 'generated' | 'reuse' | 'image' | 'title'
  seconds: number
  prompt: string
  caption: string
  voiceover: string
  asset_file_id?: number | null | undefined
  source_file_id?: number | null | undefined
  font_style: string
  text_color: string
  voice_persona: string
}
