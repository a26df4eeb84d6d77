import { Button, SelectFilesButton } from '../../kit/ui/index.ts'
import { useStudio } from '../panel/useStudio.ts'
import type { PrototypeImport } from './usePrototypeImport.ts'

interface ImportButtonsProps {
  imports: PrototypeImport
  /** Label of the button that uploads a file from the device. */
  uploadLabel: string
  /** Label of the button that imports a file from My Files. */
  myFilesLabel: string
}

/** Buttons that import a 3D model from a file. Each import starts a new prototype. */
export function ModelImportButtons({ imports, uploadLabel, myFilesLabel }: ImportButtonsProps) {
  const { busy } = useStudio()
  return (
    <>
      <SelectFilesButton
        size="small"
        accept=".json,.stl,.zip,application/json,model/stl,application/zip"
        disabled={busy}
        beforeSelect={imports.confirmReplaceBeforeImport}
        onFiles={imports.importFromDevice}
      >
        {uploadLabel}
      </SelectFilesButton>
      <Button size="small" disabled={busy} onClick={imports.openFilePicker}>
        {myFilesLabel}
      </Button>
    </>
  )
}
