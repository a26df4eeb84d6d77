import { useRef } from 'react'
import { createStore } from 'zustand/vanilla'
import { useStore } from '../../kit/data/index.ts'
import FileUploadButton from '../upload/FileUploadButton.tsx'
import type { FileQuery } from './fileQuery.ts'
import type { FileList } from './useFileList.ts'

interface UploadToFilesProps {
  list: FileList
  tone?: 'primary' | 'secondary'
}

/**
 * Number of running uploads to My Files. They continue when the panel is closed, and the button
 * still shows them when it reopens.
 */
const runningUploads = createStore(() => 0)

/** Button that uploads files and then shows them in the list, the newest first. */
export function FilesUploadButton({ list, tone = 'primary' }: UploadToFilesProps) {
  const hasStoredFiles = useRef(false)
  const showNewFiles = useRef<(change: Partial<FileQuery>) => void>(list.reloadFromFirstPage)
  return (
    <FileUploadButton
      multiple
      tone={tone}
      busy={useStore(runningUploads, (count) => count > 0)}
      onBusyChange={(busy) => {
        runningUploads.setState((count) => count + (busy ? 1 : -1))
        if (busy) showNewFiles.current = list.createShowNewFiles()
      }}
      onUploaded={() => {
        hasStoredFiles.current = true
      }}
      onSettled={() => {
        // Show the new files even if the upload has failed, because some of them may have been
        // stored.
        if (hasStoredFiles.current)
          showNewFiles.current({ ...list.defaultQuery, origin: 'uploads' })
        else list.reloadFromFirstPage()
        hasStoredFiles.current = false
      }}
    />
  )
}
