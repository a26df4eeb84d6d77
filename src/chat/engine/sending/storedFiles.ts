import type { StoredFile } from '../ports.ts'
import type { Conversation } from '../conversation.ts'
import { fetchFileMetadataBatch } from '../history/fileMetadata.ts'
import { parseFileIdTokens } from '../history/fileTokens.ts'
import { parseNumericId } from '../../../lib/read.ts'
import type { UploadStatus } from '../records.ts'
import type { Turn } from './turn.ts'

/**
 * Adds the IDs of the stored files to the attachments of the user's message, and marks the
 * attachments in `missingFiles` as lost.
 */
export function showStoredFilesInMessage(
  { changeMessage }: Conversation,
  turn: Turn,
  storedFiles: StoredFile[],
  missingFiles: readonly File[] = [],
): void {
  if (storedFiles.length + missingFiles.length === 0) return
  const idsByFile = new Map(storedFiles.map(({ file, id }) => [file, id]))
  const files = turn.input.files ?? []
  changeMessage(turn.messageId, ({ attachments }) => ({
    // The attachments are in the same order as the files.
    attachments: attachments?.map((attachment, index) => {
      const file = files[index]
      const id = file && idsByFile.get(file)
      if (id) return { ...attachment, id }
      return file && missingFiles.includes(file) ? { ...attachment, isLost: true } : attachment
    }),
  }))
}

/**
 * Adds a card to the sent message for each file that its text refers to. The message has the same
 * cards when the conversation is reloaded.
 */
export async function attachReferencedFilesToMessage(
  { changeMessage }: Conversation,
  turn: Turn,
): Promise<void> {
  const { fileIds } = parseFileIdTokens(turn.input.text)
  if (fileIds.length === 0) return
  const files = await fetchFileMetadataBatch(fileIds)
  const referencedFiles = fileIds.flatMap((id) => files.get(id) ?? [])
  if (referencedFiles.length > 0)
    changeMessage(turn.messageId, ({ attachments = [] }) => ({
      attachments: [...attachments, ...referencedFiles],
    }))
}

/** Matches the files of a message with the stored files that the service has reported. */
export function matchFilesWithStoredIds(
  { input }: Turn,
  uploadedFiles: UploadStatus['files'],
): StoredFile[] {
  const remainingFiles = [...(input.files ?? [])]
  return uploadedFiles.flatMap(({ file_id, name, original_name }) => {
    // Several files of a message may have the same name, so match each of them only once.
    const index = remainingFiles.findIndex((sent) => sent.name === (original_name ?? name))
    if (index < 0) return []
    const [file] = remainingFiles.splice(index, 1)
    const id = parseNumericId(file_id)
    return file && id ? [{ file, id }] : []
  })
}
