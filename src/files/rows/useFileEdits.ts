import { useState } from 'react'
import { useUnsaved } from '../../kit/data/index.ts'
import { messageOf } from '../../lib/messageOf.ts'
import type { FileRecord } from '../fileRecord.ts'
import { saveFileText, type FileText } from './fileRequests.ts'

/**
 * A text of a file that is being edited. The edit ends when the text is saved or discarded, but not
 * if saving fails.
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
   * The text that was last sent, or the original text. Leaving the field never sends the same text
   * twice.
   */
  sent: string
  busy: boolean
  error: string | null
}

export type FileEdits = ReturnType<typeof useFileEdits>

let lastKey = 0

export function useFileEdits(onSaved: (edit: FileEdit, text: string) => void) {
  const [edits, setEdits] = useState<readonly FileEdit[]>([])
  const [drafts, setDrafts] = useState<Record<FileText, string>>({ title: '', description: '' })
  const unsaved = useUnsaved(
    edits.filter(({ draft, sent, error }) => draft !== sent || error !== null),
    undefined,
    { savesInBackground: true },
  )

  const change = (key: number, changed: Partial<FileEdit>) =>
    setEdits((open) => open.map((edit) => (edit.key === key ? { ...edit, ...changed } : edit)))
  const end = ({ key }: FileEdit) => setEdits((open) => open.filter((edit) => edit.key !== key))
  const write = (edit: FileEdit, draft: string) => {
    change(edit.key, { draft })
    setDrafts((known) => ({ ...known, [edit.field]: draft }))
  }

  async function save(edit: FileEdit) {
    if (edit.busy) return
    change(edit.key, { busy: true, error: null, sent: edit.draft })
    try {
      const text = await unsaved.save(() => saveFileText(edit.fileId, edit.field, edit.draft), edit)
      end(edit)
      onSaved(edit, text)
    } catch (failure) {
      change(edit.key, { busy: false, error: messageOf(failure) })
    }
  }

  return {
    open: edits,
    /** The last draft of each text, even after the edit has ended. */
    drafts,
    of: (file: FileRecord, field: FileText) =>
      edits.find((edit) => edit.fileId === file.id && edit.field === field),
    start(file: FileRecord, field: FileText) {
      const draft = file[field]
      const edit = { key: ++lastKey, fileId: file.id, field, draft, sent: draft }
      setEdits((open) => [
        ...open.filter((other) => other.fileId !== file.id || other.field !== field),
        { ...edit, busy: false, error: null },
      ])
      setDrafts((known) => ({ ...known, [field]: draft }))
    },
    write,
    save: (edit: FileEdit) => void save(edit),
    leave(edit: FileEdit) {
      if (edit.draft !== edit.sent) void save(edit)
      else if (!edit.busy && !edit.error) end(edit)
    },
    cancel: end,
  }
}
