import { useState } from 'react'
import { useMediaFile } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { getFileTitle, type ViewedFile } from '../viewedFile.ts'
import { PreviewProblem } from './PreviewProblem.tsx'

export function AudioFilePreview({ file }: { file: ViewedFile }) {
  const { src, error } = useMediaFile(path`/api/files/${file.id}/preview`, { accept: 'audio/*' })
  const [isBroken, setBroken] = useState(false)
  if (error || isBroken)
    return <PreviewProblem file={file} problem={error ?? "This recording can't be played here."} />
  return (
    // oxlint-disable-next-line jsx-a11y/media-has-caption -- Users' recordings have no captions.
    <audio
      className="qv-file-audio"
      controls
      preload="metadata"
      src={src}
      aria-label={getFileTitle(file)}
      onError={() => setBroken(true)}
    />
  )
}
