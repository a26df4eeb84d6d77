import {
  getUploadPolicy,
  uploadChatFiles,
  validateUploadFiles,
  type UploadSurface,
} from '../../files/index.ts'
import { emitResourceChanged } from '../../kit/context/index.ts'
import type { MediaKind } from '../media/StudioMediaPlayer.tsx'
import { VIDEO_REFERENCE_EXTENSIONS } from './records.ts'

/** What a place of the studio takes from the device. */
export interface MediaUpload {
  kinds: readonly MediaKind[]
  /** The conversation that the files belong to; without one they go to My Files alone. */
  threadId?: number | null | undefined
  /** How many there is room for, and how large each may be, beside the service's own rules. */
  room?: number
  maxEachBytes?: number
  /** What is said of those that are more or larger. */
  refusal?: string
}

export const uploadSurface = (threadId: number | null | undefined): UploadSurface =>
  threadId ? 'chat_upload' : 'file_library'

/** Refuses, with all reasons, what the service or the place doesn't take: before anything is sent. */
export async function checkMedia(files: readonly File[], place: MediaUpload): Promise<void> {
  const { kinds, threadId, room = Infinity, maxEachBytes = Infinity } = place
  const policy = await getUploadPolicy(uploadSurface(threadId))
  const extensions = kinds.flatMap((kind) => VIDEO_REFERENCE_EXTENSIONS[kind])
  const { errors } = validateUploadFiles(files, policy, [], extensions)
  if (errors.length > 0) throw new Error(errors.join(' '))
  if (files.length > room || files.some(({ size }) => size > maxEachBytes))
    throw new Error(place.refusal ?? 'There are too many files, or they’re too large.')
}

/** Stores them, waits until they can be used, and tells of it. Gives their ids in My Files. */
export async function sendMedia(
  files: readonly File[],
  { threadId }: Pick<MediaUpload, 'threadId'>,
): Promise<number[]> {
  const surface = uploadSurface(threadId)
  const stored = await uploadChatFiles(files, { surface, threadId: threadId ?? null })
  const ids = stored.map(({ id }) => Number(id))
  if (ids.length === 0 || !ids.every((id) => Number.isSafeInteger(id) && id > 0))
    throw new Error('No uploaded files were verified. Check My Files before uploading again.')
  emitResourceChanged(['files'])
  return ids
}
