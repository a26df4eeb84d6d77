import { useRef } from 'react'
import { createStore } from 'zustand/vanilla'
import { useStore } from '../../kit/data/index.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import FileUploadButton from '../upload/FileUploadButton.tsx'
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
  const searchAtUploadStart = useRef<ReturnType<FileList['getLatestSearch']> | null>(null)

  function showUploadedFiles() {
    const hasSearchChanged = !sameJsonContent(list.getLatestSearch(), searchAtUploadStart.current)
    // Keep showing what the user has searched for during the upload.
    if (hasSearchChanged) return void list.reload()
    list.setSearchText('')
    list.reloadFromFirstPage({ ...list.defaultQuery, origin: 'uploads' })
  }

  return (
    <FileUploadButton
      multiple
      tone={tone}
      busy={useStore(runningUploads, (count) => count > 0)}
      onBusyChange={(busy) => {
        runningUploads.setState((count) => count + (busy ? 1 : -1))
        if (busy) searchAtUploadStart.current = list.getLatestSearch()
      }}
      onUploaded={() => {
        hasStoredFiles.current = true
      }}
      onSettled={() => {
        // Show the new files even if the upload has failed, because some of them may have been
        // stored.
        if (hasStoredFiles.current) showUploadedFiles()
        else list.reloadFromFirstPage()
        hasStoredFiles.current = false
      }}
    />
  )
}
