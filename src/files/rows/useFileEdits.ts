import { useState } from 'react'
import { useUnsaved } from '../../kit/data/index.ts'
import { messageOf } from '../../lib/messageOf.ts'
import type { FileRecord } from '../fileRecord.ts'
import { saveFileText, type FileText } from './fileRequests.ts'

/** A text of a file that is being written. It ends when it is saved or dropped, never by a failure. */
export interface FileEdit {
  /** Tells it from an earlier edit of the same text, whose answer may still be on its way. */
  key: number
  fileId: number
  field: FileText
  draft: string
  /** What was last sent, or what the text was at first: leaving the field sends nothing twice. */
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
    /** The last draft of each text, also once its edit has ended. */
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
