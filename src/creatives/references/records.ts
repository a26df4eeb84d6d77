import { dictionary, optional, number, oneOf, object, type Read } from '../../lib/read.ts'
import type { MediaKind } from '../media/StudioMediaPlayer.tsx'

/**
 * An image, video or audio file that is attached to a video or a 3D prototype, with instructions
 * for the AI on how to use it.
 */
export interface VideoReference {
  file_id: number
  notes: string
}

export const MAX_NOTES_LENGTH = 1000

/**
 * Reads the rules for reference files, which are in the `references` field of the video options.
 */
export const readReferencePolicy = object({
  /**
   * Accepted MIME types, and whether each is an image, a video or audio. Other types can't be
   * references.
   */
  types: dictionary(oneOf<MediaKind>('image', 'video', 'audio')),
  /** Maximum size of a file in bytes, for images, videos and audio. */
  limits: dictionary(number),
  max_files: optional(number),
})

export type ReferencePolicy = Read<typeof readReferencePolicy>

/** Maximum number of reference files, if the service doesn't set one. */
export const MAX_REFERENCES = 12

/** File name extensions that can be uploaded as references. */
export const VIDEO_REFERENCE_EXTENSIONS: Record<MediaKind, readonly string[]> = {
  image: ['png', 'jpg', 'jpeg', 'webp'],
  video: ['mp4', 'mov', 'webm'],
  audio: ['mp3', 'wav', 'm4a'],
}
