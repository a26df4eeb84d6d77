import { dictionary, maybe, number, oneOf, record, type Read } from '../../lib/read.ts'
import type { MediaKind } from '../media/StudioMediaPlayer.tsx'

/** A reference file, with instructions on how to use it. */
export interface VideoReference {
  file_id: number
  notes: string
}

export const MAX_NOTES_LENGTH = 1000

/** The rules for reference files, from the `references` field of the video options. */
export const readReferencePolicy = record({
  /** The kind of each MIME type. Other types aren't accepted. */
  types: dictionary(oneOf<MediaKind>('image', 'video', 'audio')),
  /** Maximum size in bytes, for each kind. */
  limits: dictionary(number),
  max_files: maybe(number),
})

export type ReferencePolicy = Read<typeof readReferencePolicy>

/** Maximum number of references, if the service doesn't set one. */
export const MAX_REFERENCES = 12

/** The types of files that can be uploaded as references. */
export const VIDEO_REFERENCE_EXTENSIONS: Record<MediaKind, readonly string[]> = {
  image: ['png', 'jpg', 'jpeg', 'webp'],
  video: ['mp4', 'mov', 'webm'],
  audio: ['mp3', 'wav', 'm4a'],
}
