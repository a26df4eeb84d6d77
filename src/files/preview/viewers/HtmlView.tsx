import { Skeleton } from '../../../kit/ui/index.ts'
import InteractivePreview from '../interactive/InteractivePreview.tsx'
import { useFileContent } from '../useFileContent.ts'
import { getFileTitle, type ViewedFile } from '../viewedFile.ts'
import { PreviewProblem } from './PreviewProblem.tsx'

export default function HtmlView({ file }: { file: ViewedFile }) {
  const { content, problem, retry } = useFileContent(file, 'text')
  if (problem) return <PreviewProblem file={file} problem={problem} retry={retry} />
  if (content === undefined) return <Skeleton shape="text" label="Loading preview…" />
  return <InteractivePreview source={content} title={getFileTitle(file)} fileId={file.id} />
}
