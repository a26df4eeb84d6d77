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

/** What a shot of the timeline shows, as people choose it. */
export type VisualChoice = 'animate' | 'generate' | 'image' | 'video' | 'title'

/** A change of the timeline while it is being put together. */
export interface TimelineDraft extends TimelineEdit {
  choice: VisualChoice
  /** The chosen picture or video. */
  visual: { id: number; name: string; mime: string } | null
}

/** How a changed shot would look: one still that is made before any footage. */
export interface StillPreview {
  /** The request that it belongs to. */
  id: string
  /** When it was asked for; null once nothing more comes. */
  requestedAt: number | null
  file: number | null
  /** What the service says about it. */
  message: string
  /** What went wrong, or takes its time. */
  error: string
  /** How often in a row nothing could be learned of it. */
  failures: number
  /** What it has been chosen for. */
  role: ShotEdit['reference_mode'] | null
}

/** A sound at its moment of the movie. */
export interface TimedEffect {
  file_id: number
  /** In seconds. */
  at: number
  /** From 0 to 1. */
  volume: number
}

/** What somebody puts together for a movie's next soundtrack. */
export interface SoundtrackMix {
  prompt: string
  model: string
  music_file_id: number | null
  music_volume: number
  effects: readonly TimedEffect[]
  /** The shots whose own sound is heard. */
  native_shots: readonly number[]
  /** An effect that the service thinks would fit. */
  suggested: string
}
