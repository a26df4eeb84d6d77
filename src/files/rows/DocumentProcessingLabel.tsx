import type { FileDocumentState } from '../fileRecord.ts'

/** Whether the document needs attention, because it isn't ready to be used. */
export const isDocumentUnfinished = ({ pending, failed }: FileDocumentState) => pending || failed

/** Label that shows how far the service has processed a document. */
export function DocumentProcessingLabel({ document }: { document: FileDocumentState }) {
  const [text, tone] = describeDocumentProcessing(document)
  return (
    <span className="qv-file-state" data-tone={tone} title={document.message}>
      {text}
    </span>
  )
}

function describeDocumentProcessing(
  document: FileDocumentState,
): [text: string, tone?: 'warning' | 'error'] {
  if (document.pending) return ['Processing document…', 'warning']
  if (document.failed) return ['Document processing failed', 'error']
  if (document.whole_document_ready) return ['Ready · complete document index']
  if (document.targeted_read_ready) return ['Ready · limited whole-document coverage']
  return ['Stored · content index unavailable']
}
