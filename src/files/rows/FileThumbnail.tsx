import { File } from 'lucide-react'
import { useRef, useState } from 'react'
import { UiIcon } from '../../kit/icons/index.ts'
import { AuthImage, useMediaFile, useHasBeenVisible } from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import { fileDisplayTitle } from '../fileLabels.ts'
import type { FileRecord } from '../fileRecord.ts'
import { fileNameExtension } from '../upload/extensions.ts'
import './thumbnail.css'

const POSTER_LIMIT = 1024 * 1024

interface FileThumbnailProps {
  file: FileRecord
  onPreview?: (file: FileRecord) => void
}

/** Image of a file. Clicking it opens the preview. */
export function FileThumbnail({ file, onPreview }: FileThumbnailProps) {
  const title = fileDisplayTitle(file)
  const picture = <ThumbnailPicture key={file.id} file={file} title={title} />
  if (!onPreview) return <span className="qv-file-thumbnail">{picture}</span>
  return (
    <button
      type="button"
      className="qv-file-thumbnail qv-file-open"
      aria-label={`Open preview of ${title}`}
      onClick={() => onPreview(file)}
    >
      {picture}
    </button>
  )
}

function ThumbnailPicture({ file, title }: { file: FileRecord; title: string }) {
  const { id, mime, name, preview_url } = file
  const [isBroken, setBroken] = useState(false)
  if (mime.startsWith('video/')) return <VideoPosterThumb fileId={id} label={title} />
  // Browsers can't display the file formats of image editors, so show the file type instead.
  const canDisplay = mime.startsWith('image/') && mime !== 'image/vnd.adobe.photoshop'
  if (!canDisplay || isBroken) return <FileTypeBadge name={name} />
  return (
    <AuthImage
      fileId={id}
      src={preview_url || path`/api/files/${id}/preview`}
      loading="lazy"
      alt=""
      onError={() => setBroken(true)}
    />
  )
}

/** First frame of a video, loaded when it is in view. */
function VideoPosterThumb({ fileId, label }: { fileId: number; label: string }) {
  const frame = useRef<HTMLSpanElement>(null)
  const poster = useMediaFile(path`/api/files/${fileId}/video-poster`, {
    accept: 'image/jpeg',
    limit: POSTER_LIMIT,
    enabled: useHasBeenVisible(frame),
    loadsInBrowser: true,
  })
  return (
    <span ref={frame} className="qv-file-poster">
      {poster.src && <img src={poster.src} alt="" />}
      <span role="img" aria-label={`Play ${label}`}>
        <UiIcon name="play" />
      </span>
    </span>
  )
}

const FileTypeBadge = ({ name }: { name: string }) => (
  <span className="qv-file-badge">
    <File aria-hidden="true" />
    <b>{fileNameExtension(name).toUpperCase().slice(0, 8) || 'FILE'}</b>
  </span>
)
