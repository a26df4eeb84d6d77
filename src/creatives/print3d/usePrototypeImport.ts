import { useRef, useState } from 'react'
import { useStudio } from '../panel/useStudio.ts'
import {
  importPrototypeFromDevice,
  importPrototypeFromStoredFile,
  type ImportResult,
  type ModelChoice,
} from './actions.ts'
import type { PrototypeEditor } from './createPrototypeEditor.ts'
import type { PrototypeActions } from './openPrototype.ts'
import type { Prototype } from './prototype.ts'

interface PrototypeImportOptions extends Pick<PrototypeActions, 'runExclusive' | 'confirmDiscard'> {
  getNewestEditor: () => PrototypeEditor
}

export type PrototypeImport = ReturnType<typeof usePrototypeImport>

/**
 * Imports a 3D model or a backup, from the user's device or from My Files, as a new prototype. It
 * replaces the open one, so the user is first asked about unsaved changes.
 */
export function usePrototypeImport({
  runExclusive,
  confirmDiscard,
  getNewestEditor,
}: PrototypeImportOptions) {
  const { toast } = useStudio()
  const [isFilePickerOpen, setFilePickerOpen] = useState(false)
  /** The models in an imported ZIP file, while the user has to choose one. */
  const [modelChoice, setModelChoice] = useState<ModelChoice | null>(null)
  /** The prototype that was open when the user agreed to replace it. */
  const confirmedDraft = useRef<Prototype | null>(null)
  const getDraft = () => getNewestEditor().itemEditor.store.getState().draft

  function confirmReplace(): boolean {
    confirmedDraft.current = getDraft()
    return confirmDiscard()
  }

  const importPrototype = (loadFile: () => Promise<ImportResult>) =>
    void runExclusive(async () => {
      const importPromise = loadFile()
      // Don't show a toast if the user has just chosen one of several models in a dialog, because
      // its button already shows the progress.
      if (!modelChoice)
        toast('Reading your file. This may take a few minutes.', 'info', importPromise)
      const imported = await importPromise
      if ('models' in imported) {
        setModelChoice(imported)
        return
      }
      setModelChoice(null)
      // The user may have changed the open prototype during the import.
      const hasDraftChanged = getDraft() !== confirmedDraft.current
      if (hasDraftChanged && !confirmDiscard()) return
      getNewestEditor().start(imported.prototype, imported.isModel ? 'Create STL' : 'Design')
      toast(
        imported.isModel
          ? 'Model imported as a draft. Confirm its coordinate units, then save.'
          : 'Imported as a new private draft. Company, project and attachment links were cleared.',
      )
    })

  return {
    /** Asks whether to discard unsaved changes. Call this before the user chooses a file. */
    confirmReplace,
    importFromDevice([file]: readonly File[]) {
      if (file) importPrototype(() => importPrototypeFromDevice(file))
    },

    isFilePickerOpen,
    openFilePicker() {
      if (confirmReplace()) setFilePickerOpen(true)
    },
    closeFilePicker: () => setFilePickerOpen(false),
    importStoredFile(fileId: number) {
      setFilePickerOpen(false)
      importPrototype(() => importPrototypeFromStoredFile(fileId))
    },

    modelChoice,
    cancelModelChoice: () => setModelChoice(null),
    importChosenModel({ file }: ModelChoice, entry: string) {
      importPrototype(() => importPrototypeFromStoredFile(file, entry))
    },
  }
}
