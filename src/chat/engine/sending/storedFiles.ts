import type { StoredFile } from '../ports.ts'
import type { Conversation } from '../conversation.ts'
import { fetchFileMetadataBatch } from '../history/fileMetadata.ts'
import { parseFileIdTokens } from '../history/fileTokens.ts'
import { parseNumericId } from '../../../lib/read.ts'
import type { UploadStatus } from '../records.ts'
import type { Turn } from './turn.ts'

/**
 * Adds the stored IDs to the files in the user's message and marks those that are missing. Returns
 * the IDs without duplicates.
 */
export function showStoredFilesInMessage(
  { changeMessage }: Conversation,
  turn: Turn,
  stored: StoredFile[],
  missingFiles: readonly File[] = [],
): number[] {
  const idsByFile = new Map(stored.map(({ file, id }) => [file, id]))
  const files = turn.input.files ?? []
  if (stored.length + missingFiles.length > 0)
    changeMessage(turn.messageId, ({ attachments }) => ({
      attachments: attachments?.map((attachment, index) => {
        const file = files[index]
        const id = file && idsByFile.get(file)
        if (id) return { ...attachment, id }
        return file && missingFiles.includes(file) ? { ...attachment, isLost: true } : attachment
      }),
    }))
  return [...new Set(idsByFile.values())]
}

/** Displays a card for each file that the text of a message refers to, as after a reload. */
export async function attachReferencedFilesToMessage(
  { changeMessage }: Conversation,
  turn: Turn,
): Promise<void> {
  const { fileIds } = parseFileIdTokens(turn.input.text)
  if (fileIds.length === 0) return
  const files = await fetchFileMetadataBatch(fileIds)
  const stored = fileIds.flatMap((id) => files.get(id) ?? [])
  if (stored.length > 0)
    changeMessage(turn.messageId, ({ attachments = [] }) => ({
      attachments: [...attachments, ...stored],
    }))
}

/** Matches the files of a message with the stored files that the service has reported. */
export function matchFilesWithStoredIds(
  { input }: Turn,
  uploadedFiles: UploadStatus['files'],
): StoredFile[] {
  const remainingFiles = [...(input.files ?? [])]
  return uploadedFiles.flatMap(({ file_id, name, original_name }) => {
    const id = parseNumericId(file_id)
    // Two scans may have the same name, so use each file only once.
    const index = remainingFiles.findIndex((sent) => sent.name === (original_name ?? name))
    const [file] = index < 0 ? [] : remainingFiles.splice(index, 1)
    return file && id ? [{ file, id }] : []
  })
}
