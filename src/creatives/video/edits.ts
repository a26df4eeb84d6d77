/** An edit of one shot in a finished movie. */
export interface ShotEdit {
  /** The ID of the movie. */
  renderId: number
  shot: number
  /** The new length of the shot, or 0 while the field is empty. */
  seconds: number
  mode: 'regenerate' | 'keep_footage'
  direction: string
  caption: string
  voiceover: string
  voice_persona: string
  font_style: string
  text_color: string
  /** File ID of the first picture that guides the new footage. */
  reference_file_id: number | null
  /** Whether the first picture is a normal reference, or the exact starting frame of the shot. */
  reference_mode: 'subject' | 'first_frame'
  /** File IDs of further pictures. */
  reference_image_file_ids: number[]
  reference_video_file_ids: number[]
  /** Whole saved clips as references. The service supports them, but this app never adds any. */
  reference_clip_shots: number[]
  /** Frames of saved clips: the clip's shot number, and the time in seconds. */
  reference_clip_frames: { shot: number; at: number }[]
  /** The part of the saved clip that contains a mistake, in seconds from the start of the clip. */
  focus_start: number | null
  focus_end: number | null
  reference_notes: string
}

/** An edit of a finished movie's timeline: adds, replaces, removes or moves a shot. */
export interface TimelineEdit {
  /** The ID of the movie. */
  renderId: number
  action: 'insert' | 'replace' | 'remove' | 'move'
  shot: number
  /** The number that an added or moved shot will have. */
  position?: number | undefined
  /** What the shot shows. `reuse` stands for an existing video. */
  kind: 'generated' | 'reuse' | 'image' | 'title'
  seconds: number
  prompt: string
  caption: string
  voiceover: string
  /** File ID of the picture or video that the shot shows. */
  asset_file_id?: number | null | undefined
  /** File ID of the picture with which generated footage starts. */
  source_file_id?: number | null | undefined
  font_style: string
  text_color: string
  voice_persona: string
}

/**
 * What the user can choose for a shot to show. Both `animate`, which starts with a picture, and
 * `generate` lead to a shot of the kind `generated`.
 */
export type VisualChoice = 'animate' | 'generate' | 'image' | 'video' | 'title'

/** A timeline edit that hasn't been submitted yet. */
export interface TimelineDraft extends TimelineEdit {
  visualChoice: VisualChoice
  /** The picture or video that the user has selected for the shot. */
  visualFile: { id: number; name: string; mime: string } | null
}

/** A still image that previews an edited shot before any footage is generated. */
export interface StillPreview {
  /** The ID of the request that generates the image. */
  requestId: string
  /**
   * When the image was requested, if the app is still waiting for it. Null once it is generated, has
   * failed, or the app has stopped waiting.
   */
  pendingSince: number | null
  fileId: number | null
  /** Status message from the service about the still image. It is shown to the user. */
  message: string
  /** Why the still image couldn't be generated, or a message that it takes longer than usual. */
  error: string
  /** How many times in a row loading the status of the still image has failed. */
  failures: number
  /** How the image is used as a reference for the edited shot, or null if it isn't used. */
  referenceMode: ShotEdit['reference_mode'] | null
}
