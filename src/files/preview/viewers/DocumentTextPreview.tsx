import { useLoad } from '../../../kit/data/index.ts'
import { Notice, Skeleton } from '../../../kit/ui/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { flag, object, toTextOrEmpty } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { ViewedFile } from '../viewedFile.ts'
import { PreviewProblem } from './PreviewProblem.tsx'
import '../file-text.css'

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `HTTP ${status}`,
})

/**
 * Shows a document, spreadsheet or presentation as the text that the service has extracted from it.
 */
export function DocumentTextPreview({ file }: { file: ViewedFile }) {
  const { data, error, reload } = useLoad(['review-text', file.id], (signal) =>
    loadDocumentText(file.id, signal),
  )
  if (data)
    return (
      <>
        <Notice>
          Quorvin is showing the document's verified text representation. Word, Excel, and
          PowerPoint layout may differ; use Download for the original formatting.
          {data.isBounded &&
            ' This preview is bounded; download the file to review the remaining content.'}
        </Notice>
        <pre className="qv-file-text" data-wrap="">
          {data.text}
        </pre>
      </>
    )
  if (error)
    return (
      <PreviewProblem
        file={file}
        problem={`Couldn't load the document preview: ${error}`}
        download="Download the original file"
        retry={() => void reload()}
      />
    )
  return <Skeleton shape="text" label="Loading document preview…" />
}

async function loadDocumentText(id: number, signal: AbortSignal) {
  const { content, truncated } = await request(path`/api/files/${id}/review-text`, {
    signal,
    read: object({ content: toTextOrEmpty, truncated: flag }),
  })
  if (content.trim() === '') throw new Error('The file has no reviewable text representation.')
  return { text: content, isBounded: truncated }
}
