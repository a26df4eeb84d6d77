import { useState } from 'react'
import { useUnsavedWorkTracker } from '../../kit/data/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import type { FileRecord } from '../fileRecord.ts'
import { saveFileTitleOrDescription, type FileText } from './fileRequests.ts'

/**
 * An open edit of a file's title or description. It ends when the text has been saved or is
 * discarded. If saving fails, the edit stays open.
 */
export interface FileEdit {
  /**
   * Distinguishes this edit from an earlier one of the same text, whose response may still be
   * pending.
   */
  key: number
  fileId: number
  field: FileText
  draft: string
  /**
   * The text that was last sent, or the original text. Prevents the same text from being sent again
   * when the field loses the focus.
   */
  lastSentOrOriginalText: string
  busy: boolean
  error: string | null
}

export type FileEdits = ReturnType<typeof useFileDetailEdits>

let lastKey = 0

const hasNewText = ({ draft, lastSentOrOriginalText }: FileEdit) => draft !== lastSentOrOriginalText

/** The edits of titles and descriptions in a list of files. Several can be open at a time. */
export function useFileDetailEdits(onSaved: (edit: FileEdit, text: string) => void) {
  const [openEdits, setOpenEdits] = useState<readonly FileEdit[]>([])
  /**
   * The last text of the title field and of the description field, for the assistant. It doesn't
   * matter which file was edited, and the text is kept after the edit has ended.
   */
  const [draftsForAssistant, setDraftsForAssistant] = useState<Record<FileText, string>>({
    title: '',
    description: '',
  })
  const unsaved = useUnsavedWorkTracker(
    openEdits.filter((edit) => hasNewText(edit) || edit.error !== null),
    { canLeaveWhileSaving: true },
  )

  const findEdit = (file: FileRecord, field: FileText) =>
    openEdits.find((edit) => edit.fileId === file.id && edit.field === field)

  function startEdit(file: FileRecord, field: FileText) {
    const draft = file[field]
    const edit = { key: ++lastKey, fileId: file.id, field, draft, lastSentOrOriginalText: draft }
    setOpenEdits((current) => [
      ...current.filter((other) => other.fileId !== file.id || other.field !== field),
      { ...edit, busy: false, error: null },
    ])
    setDraftsForAssistant((current) => ({ ...current, [field]: draft }))
  }

  function changeDraft(edit: FileEdit, draft: string) {
    changeEdit(edit, { draft })
    setDraftsForAssistant((current) => ({ ...current, [edit.field]: draft }))
  }

  async function saveEdit(edit: FileEdit) {
    if (edit.busy) return
    changeEdit(edit, { busy: true, error: null, lastSentOrOriginalText: edit.draft })
    try {
      const text = await unsaved.trackSave(
        () => saveFileTitleOrDescription(edit.fileId, edit.field, edit.draft),
        // Other edits remain unsaved.
        edit,
      )
      endEdit(edit)
      onSaved(edit, text)
    } catch (failure) {
      changeEdit(edit, { busy: false, error: getErrorMessage(failure) })
    }
  }

  function handleBlur(edit: FileEdit) {
    if (hasNewText(edit)) void saveEdit(edit)
    else if (!edit.busy && !edit.error) endEdit(edit)
  }

  function changeEdit({ key }: FileEdit, changes: Partial<FileEdit>) {
    setOpenEdits((current) =>
      current.map((edit) => (edit.key === key ? { ...edit, ...changes } : edit)),
    )
  }

  function endEdit({ key }: FileEdit) {
    setOpenEdits((current) => current.filter((edit) => edit.key !== key))
  }

  return {
    openEdits,
    draftsForAssistant,
    findEdit,
    startEdit,
    changeDraft,
    saveEdit: (edit: FileEdit) => void saveEdit(edit),
    handleBlur,
    endEdit,
  }
}
