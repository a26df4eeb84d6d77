/*
 * Holds the state of a chat import and moves it through its stages. An upload goes from `parsing`
 * to `preview`, or back to `idle` with an error; an import goes from `importing` to `done`, or
 * back to `preview` with an error. The import sends the selection made during the preview, and
 * depends on the export that `uploadChatExport` handled last.
 */
import { useCallback, useEffect, useState } from 'react'
import {
  getUploadPolicy,
  useUploadPolicy,
  validateUploadFiles,
  type UploadPolicy,
} from '../../files/index.ts'
import { useFailureAlertAfterLeaving } from '../../kit/data/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { importThreads, uploadChatExport, type ChatExport } from './chatImport.ts'

export interface ChatImport extends ImportState {
  policy: UploadPolicy | null
  uploadExport: (file: File) => void
  toggleThread: (index: number) => void
  selectAll: () => void
  selectNone: () => void
  setExtractMemories: (extractMemories: boolean) => void
  startImport: () => void
  reset: () => void
  dismissError: () => void
}

interface ImportState {
  stage: 'idle' | 'parsing' | 'preview' | 'importing' | 'done'
  chatExport: ChatExport
  /** The `index` of each selected conversation. */
  selection: ReadonlySet<number>
  extractMemories: boolean
  error: string | null
  message: string
}

const INITIAL_STATE: ImportState = {
  stage: 'idle',
  chatExport: { source: 'other', threads: [] },
  selection: new Set(),
  extractMemories: false,
  error: null,
  message: '',
}

/** File types that an export of conversations can have. */
export const EXPORT_EXTENSIONS = ['json', 'zip'] as const

/**
 * Imports conversations from other AI assistants: the user uploads an export, selects conversations
 * and imports them.
 */
export function useChatImport(): ChatImport {
  const { policy } = useUploadPolicy('chat_import')
  const [state, setState] = useState(INITIAL_STATE)
  const alertIfLeft = useFailureAlertAfterLeaving()
  const [controller] = useState(() => new AbortController())
  // Unmounting aborts an upload that is still running. The import isn't given this signal, so it
  // carries on after the user has left.
  useEffect(() => () => controller.abort(), [controller])
  // Merges into the latest state rather than the one from this render, so changes made while a
  // request was running aren't overwritten.
  const changeImportState = (changes: Partial<ImportState>) =>
    setState((current) => ({ ...current, ...changes }))
  const { chatExport, selection, extractMemories } = state
  // The function's identity must not change, so that selecting a conversation only re-renders its
  // row.
  const toggleThread = useCallback(
    (index: number) =>
      setState((current) => {
        const newSelection = new Set(current.selection)
        // `delete` returns false if the index wasn't selected, and only then is it added. With 0
        // and 2 selected, toggling 2 leaves 0, and toggling 1 gives 0, 2 and 1.
        if (!newSelection.delete(index)) newSelection.add(index)
        return { ...current, selection: newSelection }
      }),
    [],
  )

  async function uploadAndPreviewExport(file: File) {
    // Starting from the initial state drops the previous export, its selection and any error
    // before the new file is checked.
    setState({ ...INITIAL_STATE, stage: 'parsing' })
    // Load the upload policy first, because it determines which files are allowed.
    const loadedPolicy = policy ?? (await getUploadPolicy('chat_import').catch(() => null))
    // `loadedPolicy` is null if the policy couldn't be loaded. The file is still checked then,
    // with `EXPORT_EXTENSIONS` as the permitted types.
    const { accepted, errors } = validateUploadFiles([file], loadedPolicy, [], EXPORT_EXTENSIONS)
    if (!accepted[0] || errors.length > 0)
      return changeImportState({
        stage: 'idle',
        error: errors.join(' ') || 'Please upload a .json or .zip file.',
      })
    try {
      const loadedExport = await uploadChatExport(accepted[0], controller.signal)
      changeImportState({
        stage: 'preview',
        chatExport: loadedExport,
        selection: getImportableThreadIndexes(loadedExport),
      })
    } catch (failure) {
      changeImportState({ stage: 'idle', error: getErrorMessage(failure) })
    }
  }

  async function importSelectedChats() {
    if (selection.size === 0) return
    changeImportState({ stage: 'importing', error: null })
    try {
      // The argument is evaluated first, so the stage becomes `done` only once the import has
      // succeeded.
      changeImportState({
        stage: 'done',
        message: await importThreads([...selection], extractMemories),
      })
    } catch (failure) {
      // The export and the selection stay in the state, so the user can try again without another
      // upload.
      changeImportState({ stage: 'preview', error: getErrorMessage(failure) })
      alertIfLeft(getErrorMessage(failure))
    }
  }

  return {
    ...state,
    policy,
    uploadExport: (file) => void uploadAndPreviewExport(file),
    toggleThread,
    selectAll: () => changeImportState({ selection: getImportableThreadIndexes(chatExport) }),
    selectNone: () => changeImportState({ selection: new Set() }),
    setExtractMemories: (extractMemories) => changeImportState({ extractMemories }),
    startImport: () => void importSelectedChats(),
    reset: () => setState(INITIAL_STATE),
    dismissError: () => changeImportState({ error: null }),
  }
}

/**
 * If conversation 1 of 0, 1 and 2 has already been imported, the result is 0 and 2. This is both
 * the initial selection and what `selectAll` restores.
 */
const getImportableThreadIndexes = ({ threads }: ChatExport) =>
  new Set(threads.filter((thread) => !thread.already_imported).map(({ index }) => index))
