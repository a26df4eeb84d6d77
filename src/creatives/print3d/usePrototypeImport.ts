import { useRef, useState } from 'react'
import { useStudio } from '../panel/useStudio.ts'
import {
  importPrototypeFromDevice,
  importPrototypeFromStoredFile,
  type ImportedPrototype,
  type ImportResult,
  type ModelChoice,
} from './actions.ts'
import type { PrototypeEditor } from './createPrototypeEditor.ts'
import type { PrototypeActions } from './usePrototype.ts'
import type { Prototype } from './prototype.ts'

interface PrototypeImportOptions extends Pick<PrototypeActions, 'runExclusive' | 'confirmDiscard'> {
  getNewestEditor: () => PrototypeEditor
}

export type PrototypeImport = ReturnType<typeof usePrototypeImport>

/**
 * Imports a 3D model or a backup as a new prototype, which replaces the open one:
 * 1. `confirmReplaceBeforeImport` asks about unsaved changes, before the user chooses a file.
 * 2. The user chooses a file on their device (`importFromDevice`) or in My Files
 *    (`importStoredFile`).
 * 3. If the file is an archive of several models, the user chooses one (`importChosenModel`).
 */
export function usePrototypeImport({
  runExclusive,
  confirmDiscard,
  getNewestEditor,
}: PrototypeImportOptions) {
  const { toast } = useStudio()
  const [isFilePickerOpen, setFilePickerOpen] = useState(false)
  /** The models in an imported archive, while the user has to choose one. */
  const [modelChoice, setModelChoice] = useState<ModelChoice | null>(null)
  /** The open prototype as it was when the user agreed to replace it. */
  const draftToReplace = useRef<Prototype | null>(null)
  const getDraft = () => getNewestEditor().itemEditor.store.getState().draft

  function confirmReplaceBeforeImport(): boolean {
    draftToReplace.current = getDraft()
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
      // If the user has changed the open prototype during the import, ask about it again.
      const hasDraftChanged = getDraft() !== draftToReplace.current
      if (hasDraftChanged && !confirmDiscard()) return
      openImportedPrototype(imported)
    })

  function openImportedPrototype({ prototype, isModel }: ImportedPrototype) {
    getNewestEditor().start(prototype, isModel ? 'Create STL' : 'Design')
    toast(
      isModel
        ? 'Model imported as a draft. Confirm its coordinate units, then save.'
        : 'Imported as a new private draft. Company, project and attachment links were cleared.',
    )
  }

  return {
    confirmReplaceBeforeImport,
    importFromDevice([file]: readonly File[]) {
      if (file) importPrototype(() => importPrototypeFromDevice(file))
    },

    isFilePickerOpen,
    /** Opens the picker for My Files, unless the user wants to keep their unsaved changes. */
    openFilePicker() {
      if (confirmReplaceBeforeImport()) setFilePickerOpen(true)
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
