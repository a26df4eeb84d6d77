import { Button, SelectFilesButton } from '../../kit/ui/index.ts'
import { useStudio } from '../panel/useStudio.ts'
import type { ImportActions } from './PrintStudio.tsx'

interface ImportButtonsProps {
  imports: ImportActions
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
        onFiles={imports.upload}
      >
        {device}
      </SelectFilesButton>
      <Button size="small" disabled={busy} onClick={imports.pick}>
        {files}
      </Button>
    </>
  )
}
