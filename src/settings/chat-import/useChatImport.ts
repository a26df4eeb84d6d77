import { useEffect, useState } from 'react'
import {
  getUploadPolicy,
  useUploadPolicy,
  validateUploadFiles,
  type UploadPolicy,
} from '../../files/index.ts'
import { useAlertIfLeft } from '../../kit/data/index.ts'
import { messageOf } from '../../lib/messageOf.ts'
import { importThreads, previewExport, type ChatExport } from './chatImport.ts'

export interface ChatImport extends ImportState {
  policy: UploadPolicy | null
  preview: (file: File) => void
  toggle: (index: number) => void
  selectAll: () => void
  selectNone: () => void
  extract: (extractMemories: boolean) => void
  start: () => void
  reset: () => void
  dismissError: () => void
}

interface ImportState {
  stage: 'idle' | 'loading' | 'preview' | 'progress' | 'done'
  found: ChatExport
  selection: ReadonlySet<number>
  extractMemories: boolean
  error: string | null
  message: string
}

const START: ImportState = {
  stage: 'idle',
  found: { source: 'other', threads: [] },
  selection: new Set(),
  extractMemories: false,
  error: null,
  message: '',
}

/** Only these file types contain conversations. */
export const EXPORT_ENDINGS = ['json', 'zip'] as const

/**
 * Imports conversations from other AI assistants: the user uploads an export, selects conversations
 * and imports them.
 */
export function useChatImport(): ChatImport {
  const { policy } = useUploadPolicy('chat_import')
  const [state, setState] = useState(START)
  const tellIfLeft = useAlertIfLeft()
  const [panel] = useState(() => new AbortController())
  useEffect(() => () => panel.abort(), [panel])
  const change = (part: Partial<ImportState>) => setState((known) => ({ ...known, ...part }))
  const { found, selection, extractMemories } = state
  // Keep this function the same, so that selecting a conversation only re-renders one row.
  const [toggle] = useState(
    () => (index: number) =>
      setState((known) => {
        const chosen = new Set(known.selection)
        if (!chosen.delete(index)) chosen.add(index)
        return { ...known, selection: chosen }
      }),
  )
  const importable = () =>
    new Set(found.threads.filter((thread) => !thread.already_imported).map(({ index }) => index))

  async function preview(file: File) {
    if (!policy) change({ stage: 'loading', error: null })
    // The policy says which files are allowed.
    const rules = policy ?? (await getUploadPolicy('chat_import').catch(() => null))
    const { accepted, errors } = validateUploadFiles([file], rules, [], EXPORT_ENDINGS)
    if (!accepted[0] || errors.length > 0)
      return change({
        stage: 'idle',
        error: errors.join(' ') || 'Please upload a .json or .zip file.',
      })
    setState({ ...START, stage: 'loading' })
    try {
      const read = await previewExport(accepted[0], panel.signal)
      const isNew = read.threads.filter((thread) => !thread.already_imported)
      change({
        stage: 'preview',
        found: read,
        selection: new Set(isNew.map(({ index }) => index)),
      })
    } catch (failure) {
      change({ stage: 'idle', error: messageOf(failure) })
    }
  }

  async function start() {
    if (selection.size === 0) return
    change({ stage: 'progress', error: null })
    try {
      change({ stage: 'done', message: await importThreads([...selection], extractMemories) })
    } catch (failure) {
      change({ stage: 'preview', error: messageOf(failure) })
      tellIfLeft(messageOf(failure))
    }
  }

  return {
    ...state,
    policy,
    preview: (file) => void preview(file),
    toggle,
    selectAll: () => change({ selection: importable() }),
    selectNone: () => change({ selection: new Set() }),
    extract: (wanted) => change({ extractMemories: wanted }),
    start: () => void start(),
    reset: () => setState(START),
    dismissError: () => change({ error: null }),
  }
}
