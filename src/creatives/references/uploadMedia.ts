import {
  getUploadPolicy,
  uploadChatFiles,
  validateUploadFiles,
  type UploadSurface,
} from '../../files/index.ts'
import { emitResourceChanged } from '../../kit/context/index.ts'
import type { MediaKind } from '../media/StudioMediaPlayer.tsx'
import { VIDEO_REFERENCE_EXTENSIONS } from './records.ts'

/**
 * Limits for uploading media files in one part of the Creatives panel, such as which types are
 * accepted.
 */
export interface MediaUploadLimits {
  kinds: readonly MediaKind[]
  /** ID of the conversation that the files belong to. Without one, they are only in My Files. */
  threadId?: number | null | undefined
  /**
   * How many more files can be added. `maxEachBytes` is the maximum size of each file. Both apply
   * in addition to the limits of the service.
   */
  maxCount?: number
  maxEachBytes?: number
  /** Error message if there are too many files, or if one is too large. */
  limitMessage?: string
}

export const getUploadDestination = (threadId: number | null | undefined): UploadSurface =>
  threadId ? 'chat_upload' : 'file_library'

/**
 * Checks files before they are uploaded. Throws an error with all reasons if they aren't accepted.
 */
export async function validateMediaFiles(
  files: readonly File[],
  limits: MediaUploadLimits,
): Promise<void> {
  const { kinds, threadId, maxCount = Infinity, maxEachBytes = Infinity } = limits
  const policy = await getUploadPolicy(getUploadDestination(threadId))
  const extensions = kinds.flatMap((kind) => VIDEO_REFERENCE_EXTENSIONS[kind])
  const { errors } = validateUploadFiles(files, policy, [], extensions)
  if (errors.length > 0) throw new Error(errors.join(' '))
  if (files.length > maxCount || files.some(({ size }) => size > maxEachBytes))
    throw new Error(
      limits.limitMessage ?? 'You’ve selected too many files, or one of them is too large.',
    )
}

/**
 * Uploads files, waits until they can be used, and refreshes the lists of files. Returns their ids
 * in My Files.
 */
export async function uploadMedia(
  files: readonly File[],
  { threadId }: Pick<MediaUploadLimits, 'threadId'>,
): Promise<number[]> {
  const surface = getUploadDestination(threadId)
  const stored = await uploadChatFiles(files, { surface, threadId: threadId ?? null })
  const ids = stored.map(({ id }) => Number(id))
  if (ids.length === 0 || !ids.every((id) => Number.isSafeInteger(id) && id > 0))
    throw new Error('No uploaded files were verified. Check My Files before uploading again.')
  emitResourceChanged(['files'])
  return ids
}
