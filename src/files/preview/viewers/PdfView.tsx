import { useObjectUrl } from '../../../kit/data/index.ts'
import { Skeleton } from '../../../kit/ui/index.ts'
import { useFileContent } from '../useFileContent.ts'
import { titleOf, type ViewedFile } from '../viewedFile.ts'
import { Problem } from './Problem.tsx'

export function PdfView({ file }: { file: ViewedFile }) {
  const { content, problem, retry } = useFileContent(file, 'pdf')
  const address = useObjectUrl(content)
  if (problem) return <Problem {...{ file, problem, retry }} />
  if (!address) return <Skeleton shape="text" label="Loading PDF…" />
  return <iframe className="qv-file-frame" title={titleOf(file)} src={address} />
}
