import { useRef } from 'react'
import FileUploadButton from '../upload/FileUploadButton.tsx'
import type { FileQuery } from './fileQuery.ts'
import type { FileList } from './useFileList.ts'

interface UploadToFilesProps {
  list: FileList
  tone?: 'primary' | 'secondary'
}

/** Stores files and shows them, the newest first. */
export function UploadToFiles({ list, tone = 'primary' }: UploadToFilesProps) {
  const isStored = useRef(false)
  const showNew = useRef<(change: Partial<FileQuery>) => void>(list.reloadWith)
  return (
    <FileUploadButton
      multiple
      tone={tone}
      onBusyChange={(busy) => {
        if (busy) showNew.current = list.awaitNew()
      }}
      onUploaded={() => {
        isStored.current = true
      }}
      onSettled={() => {
        // Of a failed upload, some files may have been stored.
        if (isStored.current) showNew.current({ ...list.start, origin: 'uploads' })
        else list.reloadWith()
        isStored.current = false
      }}
    />
  )
}
