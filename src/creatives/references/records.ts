import { dictionary, maybe, number, oneOf, record, type Read } from '../../lib/read.ts'
import type { MediaKind } from '../media/StudioMediaPlayer.tsx'

/** A file that guides a piece of work, and what it is meant for. */
export interface VideoReference {
  file_id: number
  notes: string
}

export const MAX_NOTES_LENGTH = 1000

/** What the service takes as references: `references` of the video options. */
export const readReferencePolicy = record({
  /** The kind of each MIME type; others aren't taken. */
  types: dictionary(oneOf<MediaKind>('image', 'video', 'audio')),
  /** In bytes, for each kind. */
  limits: dictionary(number),
  max_files: maybe(number),
})

export type ReferencePolicy = Read<typeof readReferencePolicy>

/** How many references there may be, where the service doesn't say. */
export const MAX_REFERENCES = 12

/** Which files can be uploaded as references. */
export const VIDEO_REFERENCE_EXTENSIONS: Record<MediaKind, readonly string[]> = {
  image: ['png', 'jpg', 'jpeg', 'webp'],
  video: ['mp4', 'mov', 'webm'],
  audio: ['mp3', 'wav', 'm4a'],
}
