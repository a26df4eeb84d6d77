import { AuthImage } from '../../../kit/ui/index.ts'
import type { ChatMessage, FileMetadata } from '../../engine/records.ts'
import { MessageAttachmentCard } from '../question/MessageAttachmentCard.tsx'

/**
 * Shows the images that the assistant has created and the stored files that it has found, except
 * those that the text of the answer already includes.
 */
export function AnswerFiles({ message }: { message: ChatMessage }) {
  const { attachments = [], content } = message
  const files = attachments.filter(({ id }) => !content.includes(`](/api/files/${id}/preview`))
  if (files.length === 0) return null
  return (
    <ul className="qv-answer-files">
      {files.map((file, index) =>
        hasImagePreview(file) ? (
          <li key={index}>
            <AuthImage fileId={file.id ?? 0} src={file.previewUrl} alt={file.name} loading="lazy" />
          </li>
        ) : (
          <MessageAttachmentCard key={index} file={file} isUploading={false} />
        ),
      )}
    </ul>
  )
}

const hasImagePreview = ({ type, previewUrl }: FileMetadata) =>
  type.startsWith('image/') && Boolean(previewUrl)
