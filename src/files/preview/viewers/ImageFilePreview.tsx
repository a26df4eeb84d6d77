import { useState } from 'react'
import { AuthImage } from '../../../kit/ui/index.ts'
import { getFileDownloadUrl, getFileTitle, type ViewedFile } from '../viewedFile.ts'
import { PreviewProblem } from './PreviewProblem.tsx'

export function ImageFilePreview({ file }: { file: ViewedFile }) {
  const [isBroken, setBroken] = useState(false)
  const [isLoading, setLoading] = useState(true)
  if (isBroken) return <PreviewProblem file={file} problem="This image can't be shown here." />
  return (
    <AuthImage
      className={isLoading ? 'qv-file-image qv-file-outline' : 'qv-file-image'}
      fileId={file.id}
      variant="download"
      src={getFileDownloadUrl(file)}
      alt={getFileTitle(file)}
      onLoad={() => setLoading(false)}
      onError={() => setBroken(true)}
    />
  )
}
