import { Skeleton } from '../../../kit/ui/index.ts'
import InteractivePreview from '../interactive/InteractivePreview.tsx'
import { useFileContent } from '../useFileContent.ts'
import { getTitle, type ViewedFile } from '../viewedFile.ts'
import { Problem } from './Problem.tsx'

export default function HtmlView({ file }: { file: ViewedFile }) {
  const { content, problem, retry } = useFileContent(file, 'text')
  if (problem) return <Problem file={file} problem={problem} retry={retry} />
  if (content === undefined) return <Skeleton shape="text" label="Loading preview…" />
  return <InteractivePreview source={content} title={getTitle(file)} fileId={file.id} />
}
