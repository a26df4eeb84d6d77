import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { useMarket } from '../useMarket.ts'
import {
  importFile,
  loadCsvPreview,
  type ColumnMap,
  type ImportField,
  type ImportPreview,
} from './csvImport.ts'

export type ImportState = ReturnType<typeof useBusinessCsvImport>

/**
 * State of an import. The panel itself calls this hook, so that the import isn't lost when the user
 * switches to another tab.
 */
export function useBusinessCsvImport() {
  const market = useMarket()
  const action = useActionRunner()
  const [file, setFile] = useState<File | null>(null)
  const [preview, setPreview] = useState<ImportPreview | null>(null)
  const [columns, setColumns] = useState<ColumnMap>({})
  const [isDone, setDone] = useState(false)
  function getStep() {
    if (isDone) return 'done'
    if (action.isBusy('import')) return 'importing'
    return preview ? 'mapping' : 'upload'
  }
  return {
    step: getStep(),
    action,
    file,
    preview,
    columns,
    selectFile(chosen: File | null) {
      action.clearError()
      setFile(chosen)
    },
    mapColumn: (field: ImportField, column: string) =>
      setColumns((current) => ({ ...current, [field]: column })),
    reset() {
      action.clearError()
      setFile(null)
      setPreview(null)
      setColumns({})
      setDone(false)
    },
    loadPreview: () =>
      action.run('read', async () => {
        if (!file) return
        const loadedPreview = await loadCsvPreview(file)
        setColumns(loadedPreview.auto_map)
        setPreview(loadedPreview)
      }),
    startImport: () =>
      action.run('import', async () => {
        if (!file) return
        // The new list only opens if the user is still on the same tab after the import.
        const stateAtStart = market.store.getState()
        const id = await importFile(file, columns)
        setDone(true)
        void market.openNewList(id, stateAtStart)
      }),
  } as const
}
