import { useEffect, useRef } from 'react'
import { useClock } from '../../kit/data/index.ts'
import { InlineEditField, isFocusLostOrOnFallback } from '../../kit/ui/index.ts'
import { formatBytes } from '../../lib/text.ts'
import { fileDisplayTitle, formatRelativeDay } from '../fileLabels.ts'
import type { FileDocumentState, FileRecord } from '../fileRecord.ts'
import type { FileText } from './fileRequests.ts'
import type { FileOperations } from './useFileOperations.ts'

interface FileInfoProps {
  file: FileRecord
  operations: FileOperations
}

const FIELDS: Record<FileText, { field: string; label: string; maxLength: number }> = {
  title: { field: 'editTitleValue', label: 'Title', maxLength: 255 },
  description: { field: 'editDescValue', label: 'Description', maxLength: 500 },
}

/**
 * Re-renders the component when the label of the file's date changes, for example from "Today" to
 * "Yesterday".
 */
export const useRerenderOnDateLabelChange = ({ created_at }: FileRecord) =>
  useClock(60_000, (now) => formatRelativeDay(created_at, new Date(now)))

/** The title of a file, or a text field while the title is being edited. */
export const EditableFileTitle = ({ file, operations }: FileInfoProps) =>
  operations.edits.findEdit(file, 'title') ? (
    <FileDetailEditor file={file} operations={operations} detail="title" />
  ) : (
    fileDisplayTitle(file)
  )

/** Details below the title of a file: original name, size, day and description. */
export function FileDetailsWithEditableDescription({ file, operations }: FileInfoProps) {
  const { title, name, size, created_at, description } = file
  return (
    <>
      {title && <span>{name}</span>}
      <span className="qv-file-size">
        {formatBytes(size)} • {formatRelativeDay(created_at)}
      </span>
      {operations.edits.findEdit(file, 'description') ? (
        <FileDetailEditor file={file} operations={operations} detail="description" />
      ) : (
        <button
          type="button"
          className="qv-file-description"
          data-empty={!description || undefined}
          title={description ? 'Click to edit description' : 'Click to add description'}
          data-qv-edits="description"
          onClick={() => operations.edits.startEdit(file, 'description')}
        >
          {description || '+ Add description'}
        </button>
      )}
    </>
  )
}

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

function FileDetailEditor({ file, operations, detail }: FileInfoProps & { detail: FileText }) {
  const { edits } = operations
  const edit = edits.findEdit(file, detail)
  const editor = useRef<HTMLSpanElement>(null)

  // For keyboard users, return the focus to the button that has started the edit.
  useEffect(() => {
    const container = editor.current?.closest('li, dialog')
    return () => {
      if (isFocusLostOrOnFallback())
        container?.querySelector<HTMLElement>(`[data-qv-edits="${detail}"]`)?.focus()
    }
  }, [detail])

  if (!edit) return null
  const { field, label, maxLength } = FIELDS[detail]
  return (
    <span ref={editor} className="qv-file-edit">
      <InlineEditField
        key={edit.key}
        label={label}
        value={edit.draft}
        placeholder={`Enter a ${detail}...`}
        maxLength={maxLength}
        assistantFieldName={field}
        busy={edit.busy}
        error={edit.error}
        onChange={(draft) => edits.changeDraft(edit, draft)}
        onSave={() => edits.save(edit)}
        onLeave={() => edits.handleBlur(edit)}
        onCancel={() => edits.cancel(edit)}
      />
    </span>
  )
}
