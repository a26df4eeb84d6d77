import { useState } from 'react'
import { useObjectUrl } from '../../../kit/data/index.ts'
import { hasPdfDisplay, PdfPages, Skeleton } from '../../../kit/ui/index.ts'
import { useFileContent } from '../useFileContent.ts'
import { titleOf, type ViewedFile } from '../viewedFile.ts'
import { Problem } from './Problem.tsx'

export function PdfView({ file }: { file: ViewedFile }) {
  const { content, problem, retry } = useFileContent(file, 'pdf')
  const address = useObjectUrl(content)
  const [isBroken, setBroken] = useState(false)
  if (isBroken) return <Problem file={file} problem="This PDF can't be shown here." />
  if (problem) return <Problem {...{ file, problem, retry }} />
  if (!address) return <Skeleton shape="text" label="Loading PDF…" />
  if (hasPdfDisplay())
    return <iframe className="qv-file-frame" title={titleOf(file)} src={address} />
  return <PdfPages address={address} aria-label={titleOf(file)} onError={() => setBroken(true)} />
}
