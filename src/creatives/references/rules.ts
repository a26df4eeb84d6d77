import type { UploadPolicy } from '../../files/index.ts'
import type { MediaKind } from '../media/StudioMediaPlayer.tsx'
import type { FileDetails } from './fileDetails.ts'
import { MAX_REFERENCES, type ReferencePolicy, type VideoReference } from './records.ts'

const MB = 1024 ** 2

/**
 * Converts a size limit from bytes to megabytes. Rounds down, so that the limit never looks larger
 * than it is.
 */
export const toMegabytes = (bytes: number): number => Math.floor(bytes / MB)

/**
 * Returns whether a file is an image, a video or audio. Null if its type isn't accepted, and
 * undefined until the file's details and the policy have loaded.
 */
export const getMediaKind = (
  file: Pick<FileDetails, 'mime'> | undefined,
  policy: ReferencePolicy | null,
): MediaKind | null | undefined => (file && policy ? (policy.types[file.mime] ?? null) : undefined)

/**
 * Returns the IDs of all attached files: the references, and the source picture if it isn't one of
 * them.
 */
export const getAttachedFileIds = (
  references: readonly VideoReference[],
  sourceId: number | null,
): number[] => [
  ...new Set([...references.map(({ file_id }) => file_id), ...(sourceId ? [sourceId] : [])]),
]

/**
 * Returns the maximum size of an uploaded file: the limit for references or the general upload
 * limit, whichever is lower. 0 until both have loaded.
 */
export function getUploadLimitBytes(
  kind: MediaKind,
  policy: ReferencePolicy | null,
  uploadPolicy: UploadPolicy | null,
): number {
  if (!policy || !uploadPolicy) return 0
  return Math.min(policy.limits[kind] ?? Infinity, uploadPolicy.limits.max_each_bytes)
}

/** Describes the maximum size of an uploaded file. */
export function getUploadLimitText(
  kind: MediaKind,
  policy: ReferencePolicy | null,
  uploadPolicy: UploadPolicy | null,
): string {
  const limitBytes = getUploadLimitBytes(kind, policy, uploadPolicy)
  return limitBytes ? `${toMegabytes(limitBytes)} MB each` : 'Checking upload limits…'
}

/** Returns why a stored file can't be used as a reference, or null if it can. */
export function getReferenceFileError(file: FileDetails, policy: ReferencePolicy): string | null {
  const kind = getMediaKind(file, policy)
  if (!kind)
    return 'This file type is not supported. Choose PNG, JPG, WebP, MP4, MOV, WebM, MP3, WAV or M4A.'
  if (!Number.isFinite(file.size) || file.size <= 0)
    return 'The file size could not be verified. Refresh My Files and try again.'
  const limit = policy.limits[kind] ?? Infinity
  if (file.size > limit)
    return `${file.name} is ${(file.size / MB).toFixed(1)} MB. The ${kind} reference limit is ${toMegabytes(limit)} MB. Choose a shorter or compressed copy.`
  if (!file.available)
    return 'That file is not ready. Wait for its security checks or choose another file.'
  return null
}

/** Returns why no more reference files can be added, or null if there is room. */
export function getReferenceCountError(
  count: number,
  { max_files }: ReferencePolicy,
): string | null {
  const maxCount = max_files ?? MAX_REFERENCES
  return count < maxCount
    ? null
    : `Attach up to ${maxCount} references. Remove one before adding another.`
}
