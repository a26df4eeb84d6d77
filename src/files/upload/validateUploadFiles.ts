import { fileNameExtension, normalizeExtensionList } from './extensions.ts'
import type { UploadPolicy } from './uploadPolicy.ts'

interface CheckedFiles {
  accepted: File[]
  /** Messages for the user that explain why files were rejected, without duplicates. */
  errors: string[]
}

/**
 * Checks selected files against the service's upload policy and the extensions that the tool
 * allows. Empty files are always rejected, even if there is no policy.
 */
export function validateUploadFiles(
  files: readonly File[],
  policy: UploadPolicy | null,
  attached: readonly Pick<File, 'size'>[] = [],
  allowedExtensions: readonly string[] = [],
): CheckedFiles {
  const { max_files = Infinity, max_total_bytes = Infinity } = policy?.limits ?? {}
  const remainingCount = Math.max(0, max_files - attached.length)
  const errors = new Set<string>()
  if (files.length > remainingCount)
    errors.add(
      policy?.messages.too_many_files || `A maximum of ${max_files} files can be uploaded at once.`,
    )

  let total = attached.reduce((sum, { size }) => sum + Math.max(0, size), 0)
  const accepted = files.slice(0, remainingCount).filter((file) => {
    const problem = getFileUploadError(file, policy, allowedExtensions, max_total_bytes - total)
    if (problem) errors.add(`${file.name}: ${problem}`)
    else total += file.size
    return !problem
  })
  return { accepted, errors: [...errors] }
}

function getFileUploadError(
  { name, size }: File,
  policy: UploadPolicy | null,
  allowedExtensions: readonly string[],
  spaceLeft: number,
): string | null {
  const { limits, formats, messages } = policy ?? {}
  const extension = fileNameExtension(name)
  const isWanted =
    allowedExtensions.length === 0 || normalizeExtensionList(allowedExtensions).has(extension)
  if (!isWanted || (formats && !formats.extensions.includes(extension)))
    return messages?.unsupported_extension || 'That file type is not supported here.'

  const extensionLimit = limits?.max_each_bytes_by_extension[extension] ?? 0
  const allowance = Math.max(limits?.max_each_bytes ?? Infinity, extensionLimit)
  if (size <= 0 || size > allowance)
    return messages?.file_size_exceeded || 'This file exceeds the current size limit.'
  if (size > spaceLeft)
    return messages?.aggregate_size_exceeded || 'The combined upload is too large.'
  return null
}
