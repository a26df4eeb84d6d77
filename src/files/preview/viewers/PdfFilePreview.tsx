import { useState } from 'react'
import { useObjectUrl } from '../../../kit/data/index.ts'
import { canDisplayPdf, PdfPages, Skeleton } from '../../../kit/ui/index.ts'
import { useFileContent } from '../useFileContent.ts'
import { getFileTitle, type ViewedFile } from '../viewedFile.ts'
import { PreviewProblem } from './PreviewProblem.tsx'

export function PdfFilePreview({ file }: { file: ViewedFile }) {
  const { content, problem, retry } = useFileContent(file, 'pdf')
  const url = useObjectUrl(content)
  const [isBroken, setBroken] = useState(false)
  if (isBroken) return <PreviewProblem file={file} problem="This PDF can't be shown here." />
  if (problem) return <PreviewProblem file={file} problem={problem} retry={retry} />
  if (!url) return <Skeleton shape="text" label="Loading PDF…" />
  if (canDisplayPdf())
    return <iframe className="qv-file-frame" title={getFileTitle(file)} src={url} />
  return <PdfPages address={url} aria-label={getFileTitle(file)} onError={() => setBroken(true)} />
}
