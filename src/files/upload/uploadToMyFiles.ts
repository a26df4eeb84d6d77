import { formatCountWithNoun } from '../../lib/text.ts'
import { uploadChatFiles, type UploadedFile } from './uploadChatFiles.ts'
import { getUploadPolicy } from './uploadPolicy.ts'
import { validateUploadFiles } from './validateUploadFiles.ts'

/** Limits of the tool that needs the files, in addition to the service's own rules. */
export interface UploadLimits {
  /** Allowed file extensions in any form, such as ".PDF" or "pdf". */
  allowedExtensions?: readonly string[]
  maxFiles?: number
  maxEachBytes?: number
}

const UNCONFIRMED = 'Quorvin could not confirm every uploaded file. Check My Files before retrying.'

/**
 * Throws an error if the service or the tool doesn't accept one of the files. Call this before
 * sending them.
 */
export async function assertFilesCanBeUploaded(
  files: readonly File[],
  limits: UploadLimits,
): Promise<void> {
  const { allowedExtensions, maxFiles = Infinity, maxEachBytes = Infinity } = limits
  const policy = await getUploadPolicy('file_library')
  const { errors } = validateUploadFiles(files, policy, [], allowedExtensions)
  if (errors.length > 0) throw new Error(errors.join(' '))
  if (files.length > maxFiles)
    throw new Error(`Choose up to ${formatCountWithNoun(maxFiles, 'file')} for this upload.`)
  if (files.some(({ size }) => size > maxEachBytes))
    throw new Error(`Choose files up to ${Math.round(maxEachBytes / 1024 ** 2)} MB each.`)
}

/** Uploads files to My Files, and makes sure that each of them was stored. */
export async function uploadToMyFiles(files: readonly File[]): Promise<UploadedFile[]> {
  const stored = await uploadChatFiles(files, { surface: 'file_library' })
  const ids = new Set(stored.map(({ id }) => id))
  const hasValidIds = [...ids].every((id) => Number.isSafeInteger(id) && id > 0)
  if (!hasValidIds || ids.size !== files.length || stored.length !== files.length)
    throw new Error(UNCONFIRMED)
  return stored
}
