import { useEffect, useRef } from 'react'
import { useClock } from '../../kit/data/index.ts'
import { InlineEditField, isFocusLostOrOnFallback } from '../../kit/ui/index.ts'
import { formatBytes } from '../../lib/text.ts'
import { fileDisplayTitle, formatRelativeDay } from '../fileLabels.ts'
import type { FileRecord } from '../fileRecord.ts'
import type { FileText } from './fileRequests.ts'
import type { FileEdit, FileEdits } from './useFileDetailEdits.ts'
import type { FileOperations } from './useFileOperations.ts'

interface FileInfoProps {
  file: FileRecord
  operations: FileOperations
}

/** The title of a file, or a text field while the title is being edited. */
export function EditableFileTitle({ file, operations: { edits } }: FileInfoProps) {
  const edit = edits.findEdit(file, 'title')
  return edit ? <FileDetailEditor edit={edit} edits={edits} /> : fileDisplayTitle(file)
}

/** Details below the title of a file: original name, size, day and description. */
export function FileDetailsWithEditableDescription({ file, operations: { edits } }: FileInfoProps) {
  const { title, name, size, created_at, description } = file
  const edit = edits.findEdit(file, 'description')
  return (
    <>
      {title && <span>{name}</span>}
      <span className="qv-file-size">
        {formatBytes(size)} • {formatRelativeDay(created_at)}
      </span>
      {edit ? (
        <FileDetailEditor edit={edit} edits={edits} />
      ) : (
        <button
          type="button"
          className="qv-file-description"
          data-empty={!description || undefined}
          title={description ? 'Click to edit description' : 'Click to add description'}
          data-qv-edits="description"
          onClick={() => edits.startEdit(file, 'description')}
        >
          {description || '+ Add description'}
        </button>
      )}
    </>
  )
}

const FIELDS: Record<FileText, { assistantFieldName: string; label: string; maxLength: number }> = {
  title: { assistantFieldName: 'editTitleValue', label: 'Title', maxLength: 255 },
  description: { assistantFieldName: 'editDescValue', label: 'Description', maxLength: 500 },
}

/** The text field for the title or the description. */
function FileDetailEditor({ edit, edits }: { edit: FileEdit; edits: FileEdits }) {
  const { field } = edit
  const editor = useRef<HTMLSpanElement>(null)

  // For keyboard users, return the focus to the button that has started the edit.
  useEffect(() => {
    const container = editor.current?.closest('li, dialog')
    return () => {
      if (isFocusLostOrOnFallback())
        container?.querySelector<HTMLElement>(`[data-qv-edits="${field}"]`)?.focus()
    }
  }, [field])

  const { assistantFieldName, label, maxLength } = FIELDS[field]
  return (
    <span ref={editor} className="qv-file-edit">
      <InlineEditField
        key={edit.key}
        label={label}
        value={edit.draft}
        placeholder={`Enter a ${field}...`}
        maxLength={maxLength}
        assistantFieldName={assistantFieldName}
        busy={edit.busy}
        error={edit.error}
        onChange={(draft) => edits.changeDraft(edit, draft)}
        onSave={() => edits.saveEdit(edit)}
        onLeave={() => edits.handleBlur(edit)}
        onCancel={() => edits.endEdit(edit)}
      />
    </span>
  )
}

/**
 * Re-renders the component when the label of the file's date changes, for example from "Today" to
 * "Yesterday".
 */
export const useRerenderOnDateLabelChange = ({ created_at }: FileRecord) =>
  useClock(60_000, (now) => formatRelativeDay(created_at, new Date(now)))
