/*
 * Renders one attached file as a list item: a tile, the name, and a line with size and status. The
 * tile displays a picture only if the file has an image type and a preview URL, otherwise an icon.
 * Images are recognized by MIME type, but code by the extension in the file name.
 */
import { Braces, Code, File, FileText, Image } from 'lucide-react'
import { useState } from 'react'
import { AuthImage } from '../../../kit/ui/index.ts'
import { formatBytes } from '../../../lib/text.ts'
import type { FileMetadata } from '../../engine/records.ts'

interface MessageAttachmentCardProps {
  file: FileMetadata
  /** Whether the file is still being sent to the service. */
  isUploading: boolean
}

/** A file that is attached to a message. */
export function MessageAttachmentCard({ file, isUploading }: MessageAttachmentCardProps) {
  const { name, size, previewUrl } = file
  const isImage = isImageFile(file)
  return (
    <li className="qv-attachment qv-shape-container" data-qv-image={isImage || undefined}>
      <div className="qv-attachment-tile">
        {isImage && previewUrl ? (
          <AttachmentImage file={file} src={previewUrl} />
        ) : (
          getFileIcon(file)
        )}
      </div>
      <b title={name}>{name}</b>
      <small>
        {formatBytes(size)} • {getAttachmentStatusText(file, isUploading)}
      </small>
    </li>
  )
}

/**
 * Starts as `loading`, and the load events move it to `there` or `broken`. A broken picture is
 * replaced by the icon that images without a preview get.
 */
function AttachmentImage({ file: { id = 0, name }, src }: { file: FileMetadata; src: string }) {
  const [state, setState] = useState<'loading' | 'there' | 'broken'>('loading')
  if (state === 'broken') return <Image aria-hidden />
  const image = {
    src,
    alt: name,
    'data-qv-state': state,
    onLoad: () => setState('there'),
    onError: () => setState('broken'),
  }
  // A `blob:` URL points to data that the browser already holds, so a plain `img` can display it.
  // Other sources go through `AuthImage` with the file's ID, or 0 if it has none.
  return src.startsWith('blob:') ? (
    <img {...image} alt={name} />
  ) : (
    <AuthImage {...image} fileId={id} loading="lazy" />
  )
}

const isCodeFile = ({ name }: FileMetadata) =>
  /\.(js|ts|jsx|tsx|php|py|java|css|html|sql)$/i.test(name)

/**
 * The type is checked before the name, so `app.ts` gets the code icon only if its type contains
 * neither "pdf" nor "json" and isn't an image.
 */
function getFileIcon(file: FileMetadata) {
  if (isImageFile(file)) return <Image aria-hidden />
  if (file.type.includes('pdf')) return <FileText aria-hidden />
  if (file.type.includes('json')) return <Braces aria-hidden />
  return isCodeFile(file) ? <Code aria-hidden /> : <File aria-hidden />
}

const getFileKindLabel = (file: FileMetadata) => (isCodeFile(file) ? 'Code file' : 'Document')

const isImageFile = ({ type }: FileMetadata) => type.startsWith('image/')

/**
 * The order matters: a lost image reads "Upload failed" even if it still has a preview. Files that
 * aren't images display their kind, even during the upload.
 */
function getAttachmentStatusText(file: FileMetadata, isUploading: boolean): string {
  if (file.isLost) return 'Upload failed'
  if (!isImageFile(file)) return getFileKindLabel(file)
  if (!file.previewUrl) return 'Image'
  return isUploading ? 'Uploading image' : 'Image attached'
}
