import { Button, SelectFilesButton } from '../../kit/ui/index.ts'
import { useStudio } from '../panel/useStudio.ts'
import type { PrototypeImport } from './usePrototypeImport.ts'

interface ImportButtonsProps {
  imports: PrototypeImport
  labels: readonly [device: string, files: string]
}

/** Buttons that import a 3D model from a file. Each import starts a new prototype. */
export function ModelImportButtons({ imports, labels: [device, files] }: ImportButtonsProps) {
  const { busy } = useStudio()
  return (
    <>
      <SelectFilesButton
        size="small"
        accept=".json,.stl,.zip,application/json,model/stl,application/zip"
        disabled={busy}
        beforeSelect={imports.confirmReplace}
        onFiles={imports.importFromDevice}
      >
        {device}
      </SelectFilesButton>
      <Button size="small" disabled={busy} onClick={imports.openFilePicker}>
        {files}
      </Button>
    </>
  )
}
