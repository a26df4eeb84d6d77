import { HighlightedCode, Skeleton } from '../../../kit/ui/index.ts'
import { getCodeLanguage } from '../getCodeLanguage.ts'
import { useFileContent } from '../useFileContent.ts'
import type { ViewedFile } from '../viewedFile.ts'
import { PreviewProblem } from './PreviewProblem.tsx'
import '../file-text.css'

export function TextFilePreview({ file }: { file: ViewedFile }) {
  const { content, problem, retry } = useFileContent(file, 'text')
  if (problem) return <PreviewProblem file={file} problem={problem} retry={retry} />
  if (content === undefined) return <Skeleton shape="text" label="Loading preview…" />
  return (
    <pre className="qv-file-text">
      <HighlightedCode
        id={`qv-file-preview-code-${file.id}`}
        code={content}
        language={getCodeLanguage(file.name)}
      />
    </pre>
  )
}
